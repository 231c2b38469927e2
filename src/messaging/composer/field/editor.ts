// Typing and composing are left to the browser, and the content is never redrawn under them: that is what
// keeps the caret in its place. Every other change goes through `replace`.
import { appendTextWithBreaks } from '@/core/device/editable'
import { type Direction, deletionRange, leaveAtom, placeFootholds, unitBeside } from './atoms'
import { createEmoticonElement, type MentionResolver, renderEditableText } from './content'
import { createHistory } from './history'
import { caretAt, extendTo, movingEnd, readSelection, select } from './selection'
import {
  caretTextOffset,
  endOf,
  endsWithFiller,
  piecesOf,
  serializeEditable,
  type TextRange,
  toDomRange,
  toTextRange,
} from './serialize'

export interface EditorOwner {
  resolveMention: MentionResolver
  /** Also for a caret that only moved; `edited` tells the two apart. */
  onChange(text: string, caret: number, edited: boolean): void
}

export type Editor = ReturnType<typeof createEditor>

export function createEditor(root: HTMLElement, initialValue: string, owner: EditorOwner) {
  const history = createHistory(root)
  let composing = false
  /** The text is to be drawn anew as soon as the composition lets it. */
  let isStale = false
  let value = draw(initialValue)
  /** Outlasts the focus, so that a pick from a list lands where the caret was. */
  let selected = caretAt(value.length)

  const hasFocus = () => document.activeElement === root
  const selection = () => (hasFocus() && readSelection(root)) || selected

  function draw(text: string): string {
    renderEditableText(root, text, owner.resolveMention)
    if (text) root.append(document.createElement('br'))
    placeFootholds(root)
    return serializeEditable(root)
  }

  function report(): void {
    const before = { value, caret: selected.start }
    value = serializeEditable(root)
    // The placeholder shows only in a field without any node.
    if (!value && !composing) root.replaceChildren()
    selected = selection()
    const edited = value !== before.value
    if (edited || selected.start !== before.caret) owner.onChange(value, selected.start, edited)
  }

  function settle(range: TextRange): void {
    if (hasFocus()) select(root, range)
    else selected = range
    report()
  }

  function focus(): void {
    if (!hasFocus()) root.focus({ preventScroll: true })
  }

  /** An input method that loses its text to a script writes it again with the next key. Losing the focus ends it. */
  function endComposition(): void {
    if (!composing) return
    root.blur()
    composing = false
    focus()
  }

  function replace(range: TextRange, content: Node, kind?: string): void {
    endComposition()
    focus()
    history.record(selection(), kind)
    if (!endsWithFiller(root)) root.append(document.createElement('br'))
    const place = toDomRange(root, range)
    place.deleteContents()
    place.insertNode(content)
    const caret = caretTextOffset(root, place.endContainer, place.endOffset)
    root.normalize()
    placeFootholds(root)
    settle(caretAt(caret))
  }

  /** Mentions and shortcodes in the text become chips and emoticons. */
  function replaceRange(range: TextRange, text: string): void {
    const content = document.createDocumentFragment()
    renderEditableText(content, text.replace(/\r\n?/g, '\n'), owner.resolveMention)
    replace(range, content)
  }

  function insertText(text: string): void {
    const content = document.createDocumentFragment()
    appendTextWithBreaks(content, text)
    replace(selection(), content)
  }

  function remove(event: InputEvent): boolean {
    const range = deletionRange(root, event, selection())
    if (range && range.start < range.end) replace(range, new Text(), event.inputType)
    return range !== null
  }

  /** Whether the arrow key was answered here. */
  function stepOver(direction: Direction, extending: boolean): boolean {
    const { start, end } = selection()
    const from = extending || start === end ? movingEnd(root) : null
    const unit = from !== null && unitBeside(root, from, direction)
    if (!unit) return false
    const to = direction === 'forward' ? unit.end : unit.start
    if (extending) extendTo(root, to)
    else select(root, caretAt(to))
    return true
  }

  function travel(direction: 'undo' | 'redo'): void {
    const range = history.travel(direction, selection())
    if (range) settle(range)
  }

  /** Whether the edit was made here, or refused, in the browser's place. */
  function takeOver(event: InputEvent): boolean {
    const type = event.inputType
    if (type.startsWith('delete')) return remove(event)
    if (type === 'historyUndo') travel('undo')
    else if (type === 'historyRedo') travel('redo')
    else if (type === 'insertParagraph' || type === 'insertLineBreak') insertText('\n')
    else if (type === 'insertFromDrop' || type === 'insertFromPaste') {
      const text = event.dataTransfer?.getData('text/plain')
      if (text) replaceRange(toTextRange(root, event.getTargetRanges()[0]) ?? selection(), text)
    } else return type.startsWith('format')
    return true
  }

  function beforeInput(event: InputEvent): void {
    if (composing) return
    if (event.cancelable && takeOver(event)) event.preventDefault()
    else history.record(selection(), event.inputType)
  }

  function afterInput(): void {
    if (!composing) placeFootholds(root)
    report()
  }

  function selectionChanged(): void {
    if (!hasFocus()) return
    leaveAtom(root)
    const { start, end } = selection()
    if (start === selected.start && end === selected.end) return
    if (!composing) history.endRun()
    report()
  }

  /**
   * A new start: what stood there before can't be brought back by undo. The text that stands there is only drawn anew,
   * under the caret, and after a composition rather than during it.
   */
  function setValue(text: string): void {
    const held = text === value && selection()
    isStale = Boolean(held && composing)
    if (isStale) return
    endComposition()
    history.clear()
    const { length } = draw(text)
    settle(held || caretAt(length))
  }

  /** Returns how to stop listening. */
  function listen(): () => void {
    const listening = new AbortController()
    const on = <Type extends keyof HTMLElementEventMap>(type: Type, run: (event: HTMLElementEventMap[Type]) => void) =>
      root.addEventListener(type, run, listening)
    on('beforeinput', beforeInput)
    on('input', afterInput)
    on('compositionstart', () => {
      history.record(selection())
      composing = true
    })
    on('compositionend', () => {
      composing = false
      afterInput()
      if (isStale) setValue(value)
    })
    // Coming by Tab or by script, a browser would put the caret at the start.
    on('focus', () => composing || select(root, selected))
    document.addEventListener('selectionchange', selectionChanged, listening)
    return () => listening.abort()
  }

  return {
    listen,
    focus,
    selection,
    travel,
    stepOver,
    replaceRange,
    insertText,
    getValue: () => value,
    getCaretOffset: () => selection().start,
    hasChipAt: (offset: number) =>
      piecesOf(root).some((piece) => piece.kind === 'mention' && piece.start <= offset && offset < endOf(piece)),

    setValue,

    insertSkype(key: string): void {
      const content = document.createDocumentFragment()
      // Some browsers draw no caret between an element that can't be edited and the end of the line.
      content.append(createEmoticonElement(key), '\u200B')
      replace(selection(), content)
    },
  }
}
