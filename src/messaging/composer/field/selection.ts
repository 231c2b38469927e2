import { isBlank } from '@/core/text/invisible'
import { endOf, isAtom, piecesOf, type TextRange, toDomRange, toTextRange } from './serialize'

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
  if (root.scrollHeight <= root.clientHeight) return
  // Between two elements a range has no box of its own.
  const next = range.endContainer.childNodes[range.endOffset]
  const caret = (next instanceof Element ? next : range).getBoundingClientRect()
  const field = root.getBoundingClientRect()
  const margin = caret.height / 4
  root.scrollTop += Math.max(0, caret.bottom + margin - field.bottom) + Math.min(0, caret.top - margin - field.top)
}

/** What one Backspace takes when only blanks stand between a chip or an emoticon and the caret. */
export function atomBefore(root: HTMLElement, caret: number): TextRange | null {
  const pieces = piecesOf(root)
  const index = pieces.findLastIndex((piece) => piece.kind !== 'text' && piece.start < caret)
  const atom = pieces[index]
  if (!atom || !isAtom(atom)) return null
  const following = pieces.slice(index + 1)
  const stop = following.find((piece) => piece.kind !== 'text')?.start ?? endOf(pieces.at(-1))
  const run = following.flatMap((piece) => (piece.start < stop ? piece.text : [])).join('')
  if (!isBlank(run.slice(0, caret - endOf(atom)))) return null
  return { start: atom.start, end: isBlank(run) ? stop : caret }
}
