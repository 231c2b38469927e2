import { type ComponentProps, useEffect, useRef, useState } from 'react'
import { Input } from '@/ui/forms/input'
import { runKeyAction } from '@/ui/keyboard'
import { useEscapeToClose } from '@/ui/layers/escape-stack'

interface InlineFieldProps extends Pick<ComponentProps<'input'>, 'aria-label' | 'maxLength' | 'placeholder'> {
  value: string
  /** Only for a text that the person changed: an untouched field must not undo a colleague's newer one. */
  onCommit(text: string): void
  onClose(): void
}

/** Enter or leaving it commits, Escape cancels. */
export function InlineField({ value, onCommit, onClose, ...input }: InlineFieldProps) {
  const [opened] = useState(value)
  const field = useRef<HTMLInputElement>(null)
  const isDone = useRef(false)

  function finish(commit: boolean) {
    // Removing the field blurs it.
    if (isDone.current) return
    isDone.current = true
    const text = field.current?.value.trim() ?? opened
    onClose()
    if (commit && text !== opened.trim()) onCommit(text)
  }

  useEscapeToClose(() => finish(false))
  useEffect(() => field.current?.focus(), [])

  return (
    <Input
      {...input}
      ref={field}
      inputSize="sm"
      defaultValue={opened}
      onKeyDown={(event) => runKeyAction(event, { Enter: () => finish(true) })}
      onBlur={() => finish(true)}
    />
  )
}
