import { Select } from '@/ui/forms/select'

interface OfferSelectProps<Item> {
  label: string
  placeholder: string
  items: readonly Item[]
  labelOf(item: Item, index: number): string
  onPick(item: Item, index: number): void
  disabled?: boolean
  className?: string
}

/** A drop-down that acts on a pick, and goes on showing its placeholder. */
export function OfferSelect<Item>({ label, placeholder, items, labelOf, onPick, ...select }: OfferSelectProps<Item>) {
  const options = items.map((item, index) => ({ value: String(index), label: labelOf(item, index) }))
  function pick(value: string) {
    const item = items[Number.parseInt(value, 10)]
    if (item) onPick(item, Number(value))
  }
  return (
    <Select
      {...select}
      ariaLabel={label}
      inputSize="sm"
      value=""
      options={[{ value: '', label: placeholder }, ...options]}
      onValueChange={pick}
    />
  )
}
