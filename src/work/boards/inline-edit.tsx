import { type ReactNode, useRef, useState } from 'react'
import { BOARD_TITLE_MAX } from '@/core/rules/work/boards'
import { rememberContext } from '@/core/session/session'
import { toastFailure } from '@/core/stores/status-toast'
import { Input } from '@/ui/forms/input'
import { openByTyping, runKeyAction } from '@/ui/keyboard'
import { takeLostFocus } from '@/ui/layers/focus'

/** An input that closes at once on Enter or blur. If the save fails, it opens again with its text. */
export function useInlineEdit(save: (text: string) => unknown) {
  const [text, setText] = useState<string | null>(null)
  // Taking the input away blurs it, which must not save a second time or after Escape.
  const isOpen = useRef<boolean>(undefined)

  function open(initial = '') {
    isOpen.current = true
    setText(initial)
  }
  function close() {
    isOpen.current = false
    setText(null)
  }
  async function commit() {
    const typed = isOpen.current && text?.trim()
    const isSameContext = rememberContext()
    close()
    try {
      if (typed) await save(typed)
    } catch (error) {
      if (!isSameContext()) return
      toastFailure(error)
      isOpen.current = true
      setText((begun) => [typed, begun].filter(Boolean).join(' '))
    }
  }
  return { text, setText, open, close, commit, openerRef: isOpen.current === false ? takeLostFocus : undefined }
}

type InlineEdit = ReturnType<typeof useInlineEdit>

/** Stands where the field opens. */
export function AddButton({ edit, children }: { edit: InlineEdit; children: ReactNode }) {
  return (
    <button
      ref={edit.openerRef}
      type="button"
      className="kv-add"
      onClick={() => edit.open()}
      onKeyDown={openByTyping(edit.open)}
    >
      {children}
    </button>
  )
}

export function InlineInput({ edit, label }: { edit: InlineEdit; label: string }) {
  return (
    <Input
      autoFocus
      inputSize="sm"
      aria-label={label}
      placeholder={label}
      maxLength={BOARD_TITLE_MAX}
      value={edit.text ?? ''}
      onChange={(event) => edit.setText(event.target.value)}
      onBlur={edit.commit}
      onKeyDown={(event) => runKeyAction(event, { Enter: edit.commit, Escape: edit.close })}
    />
  )
}
