import {
  type ClipboardEvent,
  type ComponentProps,
  type KeyboardEvent,
  type Ref,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { stripInvisible } from '@/core/text/invisible'
import { joinClassNames } from '@/ui/class-names'
import { isImeComposing } from '@/ui/keyboard'
import { useLatest } from '@/ui/use-latest'
import type { Direction } from './atoms'
import { createEditor, type Editor, type EditorOwner } from './editor'
import './field.css'

export type RichTextInputHandle = Omit<Editor, 'listen' | 'selection' | 'travel' | 'stepOver'>

interface RichTextInputProps extends EditorOwner, Omit<ComponentProps<'div'>, 'ref' | 'onChange' | 'children'> {
  ref: Ref<RichTextInputHandle | null>
  /** Read once; afterwards the owner calls `setValue`. */
  initialValue: string
  placeholder?: string
  maxHeight?: number
}

function historyShortcut({ ctrlKey, metaKey, altKey, shiftKey, key, code }: KeyboardEvent): 'undo' | 'redo' | null {
  if (altKey || !(ctrlKey || metaKey)) return null
  // On a keyboard without Latin letters the key's place decides.
  const letter = /^[ -~]$/.test(key) ? key.toLowerCase() : code.replace('Key', '').toLowerCase()
  if (letter === 'z') return shiftKey ? 'redo' : 'undo'
  return letter === 'y' && ctrlKey ? 'redo' : null
}

const ARROWS: Record<string, Direction> = { ArrowLeft: 'backward', ArrowRight: 'forward' }

const plainArrow = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) =>
  ctrlKey || metaKey || altKey ? undefined : ARROWS[key]

/** A field whose value is plain text, in which mentions stand as chips and shortcodes as moving pictures. */
export function RichTextInput(props: RichTextInputProps) {
  const { ref, initialValue, placeholder = '', maxHeight, resolveMention, onChange, ...element } = props
  const root = useRef<HTMLDivElement>(null)
  const editor = useRef<Editor>(null)
  const owner = useLatest({ resolveMention, onChange })
  const [firstValue] = useState(initialValue)

  useLayoutEffect(() => {
    if (!root.current) return
    editor.current ??= createEditor(root.current, firstValue, {
      resolveMention: (id) => owner.current.resolveMention(id),
      onChange: (...change) => owner.current.onChange(...change),
    })
    return editor.current.listen()
  }, [firstValue, owner])
  useImperativeHandle<RichTextInputHandle | null, Editor | null>(ref, () => editor.current, [])

  function handleKeyDown(event: KeyboardEvent<HTMLDivElement>) {
    if (isImeComposing(event)) return
    const travel = historyShortcut(event)
    const step = plainArrow(event)
    if (travel) editor.current?.travel(travel)
    if (travel || (step && editor.current?.stepOver(step, event.shiftKey))) event.preventDefault()
    else element.onKeyDown?.(event)
  }

  function handlePaste(event: ClipboardEvent<HTMLDivElement>) {
    element.onPaste?.(event)
    if (event.defaultPrevented) return
    event.preventDefault()
    const text = event.clipboardData.getData('text/plain')
    if (text) editor.current?.replaceRange(editor.current.selection(), text)
  }

  /** Hands over the value, not what the chips show, so that they are chips again wherever it is put. */
  function giveSelection(target: DataTransfer): boolean {
    const range = editor.current?.selection()
    const text = range && editor.current?.getValue().slice(range.start, range.end)
    if (text) target.setData('text/plain', stripInvisible(text))
    return Boolean(text)
  }

  function handleCopyOrCut(event: ClipboardEvent<HTMLDivElement>) {
    if (!giveSelection(event.clipboardData)) return
    event.preventDefault()
    if (event.type === 'cut') editor.current?.replaceRange(editor.current.selection(), '')
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a text area can't hold chips
    <div
      {...element}
      ref={root}
      role="textbox"
      tabIndex={0}
      contentEditable
      spellCheck
      aria-multiline
      aria-placeholder={placeholder}
      data-placeholder={placeholder}
      className={joinClassNames('kv-composer-text rich-input', element.className)}
      style={{ maxHeight, ...element.style }}
      onKeyDown={handleKeyDown}
      onPaste={handlePaste}
      onCopy={handleCopyOrCut}
      onCut={handleCopyOrCut}
      onDragStart={(event) => giveSelection(event.dataTransfer)}
    />
  )
}
