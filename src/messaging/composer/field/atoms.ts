// Chips and emoticons can't be edited, and browsers handle the caret badly near such elements: it gets lost inside
// them, skips places, and deletes the wrong character. Everything that makes up for that stands here.
import { isBlank } from '@/core/text/invisible'
import { endOf, isAtom, piecesOf, type TextRange, toTextRange } from './serialize'

export type Direction = 'backward' | 'forward'

const FOOTHOLD = 'kv-foothold'

const createFoothold = () => Object.assign(document.createElement('img'), { className: FOOTHOLD, alt: '' })

/** Where an atom has no text beside it, an image without size gives Home, End and the arrows a place to stop at. */
export function placeFootholds(root: HTMLElement): void {
  const spare = new Set<Node | null>(root.getElementsByClassName(FOOTHOLD))
  const pieces = piecesOf(root)
  pieces.forEach((piece, index) => {
    if (!isAtom(piece) || !(piece.node instanceof Element)) return
    const { node } = piece
    const [before, after] = [pieces[index - 1], pieces[index + 1]]
    const opensLine = !before || before.text.endsWith('\n')
    if (opensLine && !spare.delete(node.previousSibling)) node.before(createFoothold())
    if (after?.kind !== 'text' && !spare.delete(node.nextSibling)) node.after(createFoothold())
  })
  for (const foothold of spare) foothold?.parentNode?.removeChild(foothold)
}

/** At the edge of a wrapped line the caret can still slip into an atom, where no key would reach it. */
export function leaveAtom(root: HTMLElement): void {
  const selection = getSelection()
  const node = selection?.focusNode
  const atom = (node instanceof Element ? node : node?.parentElement)?.closest('[contenteditable="false"]')
  const parent = atom?.parentNode
  if (!selection || !atom || !parent || !root.contains(atom)) return
  const offset = [...parent.childNodes].indexOf(atom) + (selection.focusOffset > 0 ? 1 : 0)
  if (selection.isCollapsed) selection.collapse(parent, offset)
  else selection.extend(parent, offset)
}

/** What one Backspace takes when only blanks stand between a chip or an emoticon and the caret. */
function atomBefore(root: HTMLElement, caret: number): TextRange | null {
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

/** The chip, emoticon or line break next to the caret. An emoticon and the zero-width space after it count as one. */
export function unitBeside(root: HTMLElement, caret: number, direction: Direction): TextRange | undefined {
  const pieces = piecesOf(root)
  return pieces
    .flatMap((piece, index) => {
      const spacer = piece.kind === 'emoticon' && pieces[index + 1]?.text.startsWith('\u200B')
      return piece.kind === 'text' ? [] : { start: piece.start, end: endOf(piece) + (spacer ? 1 : 0) }
    })
    .find(({ start, end }) => (direction === 'forward' ? start <= caret && caret < end : start < caret && caret <= end))
}

/** What a deletion takes, or `null` where it is safe to leave it to the browser. */
export function deletionRange(root: HTMLElement, event: InputEvent, selected: TextRange): TextRange | null {
  const pieces = piecesOf(root)
  const direction = event.inputType.endsWith('Backward') ? 'backward' : 'forward'
  const edge = direction === 'backward' ? 0 : endOf(pieces.at(-1))
  // Nothing to delete, and so nothing to undo.
  if (selected.start === edge && selected.end === edge) return selected
  if (!pieces.some(isAtom)) return null
  if (selected.start !== selected.end) return selected
  const single = event.inputType.startsWith('deleteContent')
  const atom = single && direction === 'backward' && atomBefore(root, selected.start)
  const unit = single && unitBeside(root, selected.start, direction)
  return atom || unit || toTextRange(root, event.getTargetRanges()[0])
}
