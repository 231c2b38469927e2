import { extendedApi } from '@/core/api/extended'
import type { AssetKind } from '@/core/api/knowledge/knowledge'
import { assetErrorMessage } from '@/core/format/failures'
import { useTranslate } from '@/core/i18n'
import { KNOWLEDGE_LABELS } from '@/core/rules/knowledge/assets'
import { Select } from '@/ui/forms/select'
import { useRequest } from '@/ui/use-request'

interface AssetKindSelectProps<Kind> {
  value: Kind | null
  options: readonly Kind[]
  allowNone?: boolean
  /** Reports its own failure. The select goes on showing `value`. */
  onChange(kind: Kind | null): Promise<unknown>
}

export function AssetKindSelect<Kind extends AssetKind>({
  value,
  options,
  allowNone,
  onChange,
}: AssetKindSelectProps<Kind>) {
  const t = useTranslate()
  const { busy, run } = useRequest()
  const labelOf = (kind: AssetKind | '') => t(`as.kind.${kind || 'none'}`)
  const kinds: (Kind | '')[] = allowNone ? ['', ...options] : [...options]
  return (
    <Select
      className="w-auto"
      inputSize="sm"
      ariaLabel={t('as.label.aria')}
      value={value ?? ''}
      options={kinds.map((kind) => ({ value: kind, label: labelOf(kind) }))}
      disabled={busy}
      onValueChange={(kind) => kind === (value ?? '') || run(() => onChange(kind || null))}
    />
  )
}

interface KnowledgeLabelPickerProps {
  id: string
  value: AssetKind
  onChanged(kind: AssetKind): void
  onError(text: string): void
}

export function KnowledgeLabelPicker({ id, value, onChanged, onError }: KnowledgeLabelPickerProps) {
  const t = useTranslate()
  const save = async (kind: AssetKind | null) =>
    kind &&
    extendedApi.labelKnowledge(id, kind).then(
      () => onChanged(kind),
      (error) => onError(assetErrorMessage(t, error)),
    )
  return <AssetKindSelect value={value} options={KNOWLEDGE_LABELS} onChange={save} />
}
