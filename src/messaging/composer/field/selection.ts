import { caretTextOffset, type TextRange, toDomRange, toTextRange } from './serialize'

export const caretAt = (offset: number): TextRange => ({ start: offset, end: offset })

export function readSelection(root: HTMLElement): TextRange | null {
  const selection = getSelection()
  return selection?.rangeCount ? toTextRange(root, selection.getRangeAt(0)) : null
}

export function select(root: HTMLElement, selected: TextRange): void {
  const range = toDomRange(root, selected)
  getSelection()?.setBaseAndExtent(range.startContainer, range.startOffset, range.endContainer, range.endOffset)
  reveal(root, range)
}

/** Browsers follow the caret only after their own edits. */
function reveal(root: HTMLElement, range: Range): void {
  if (!root.firstChild || root.scrollHeight <= root.clientHeight) return
  // Between two elements a range has no box of its own.
  const next = range.endContainer.childNodes[range.endOffset]
  const caret = (next instanceof Element ? next : range).getBoundingClientRect()
  const field = root.getBoundingClientRect()
  const margin = caret.height / 4
  root.scrollTop += Math.max(0, caret.bottom + margin - field.bottom) + Math.min(0, caret.top - margin - field.top)
}

/** The end of the selection that the arrow keys move. */
export function movingEnd(root: HTMLElement): number | null {
  const { focusNode, focusOffset = 0 } = getSelection() ?? {}
  return focusNode ? caretTextOffset(root, focusNode, focusOffset) : null
}

export function extendTo(root: HTMLElement, offset: number): void {
  const place = toDomRange(root, caretAt(offset))
  getSelection()?.extend(place.endContainer, place.endOffset)
  reveal(root, place)
}
