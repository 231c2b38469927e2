// From the field's content to its text, and between places in the two.

/** A node that stands for something in the text, from `start` on. */
export interface Piece {
  node: Node
  kind: 'text' | 'break' | 'block' | 'mention' | 'emoticon'
  text: string
  start: number
}

export interface TextRange {
  start: number
  end: number
}

export const isAtom = (piece: Piece) => piece.kind === 'mention' || piece.kind === 'emoticon'
export const endOf = (piece?: Piece) => (piece ? piece.start + piece.text.length : 0)

function collect(parent: Node, pieces: Piece[]): Piece[] {
  for (const node of parent.childNodes) {
    const add = (kind: Piece['kind'], text: string) => pieces.push({ node, kind, text, start: 0 })
    if (node instanceof Text && node.data) add('text', node.data)
    if (!(node instanceof HTMLElement)) continue
    const { mentionId, shortcode } = node.dataset
    if (mentionId) add('mention', `@${mentionId}`)
    else if (shortcode) add('emoticon', shortcode)
    else if (node.tagName === 'BR') add('break', '\n')
    else {
      if (node.matches('div, p') && pieces.at(-1)?.text.endsWith('\n') === false) add('block', '\n')
      collect(node, pieces)
    }
  }
  return pieces
}

/** A word typed right against a chip would otherwise become part of its id, or turn it into an e-mail address. */
function setApart(mention: string, before?: Piece, after?: Piece): string {
  const lead = before?.kind === 'text' && /\w/.test(before.text.slice(-1)) ? ' ' : ''
  const trail = after?.kind === 'text' && /^[\w-]/.test(after.text) ? ' ' : ''
  return lead + mention + trail
}

/** Browsers draw no line after a last line break, and so keep one more than the text has. */
export const endsWithFiller = (root: Node) => collect(root, []).at(-1)?.kind === 'break'

export function piecesOf(root: Node): Piece[] {
  const pieces = collect(root, [])
  if (pieces.at(-1)?.kind === 'break') pieces.pop()
  pieces.forEach((piece, index) => {
    if (piece.kind === 'mention') piece.text = setApart(piece.text, pieces[index - 1], pieces[index + 1])
    piece.start = endOf(pieces[index - 1])
  })
  return pieces
}

export const serializeEditable = (root: Node) =>
  piecesOf(root)
    .map((piece) => piece.text)
    .join('')

const follows = (node: Node, other: Node) =>
  Boolean(other.compareDocumentPosition(node) & Node.DOCUMENT_POSITION_FOLLOWING)

/** A place inside a chip counts as the place after it. */
export function caretTextOffset(root: Node, node: Node, offset: number): number {
  const pieces = piecesOf(root)
  const around = pieces.find((piece) => piece.node === node && piece.kind === 'text')
  if (around) return around.start + offset
  const next = node.childNodes[offset]
  const isAhead = (other: Node) =>
    next ? other === next || follows(other, next) : follows(other, node) && !node.contains(other)
  return pieces.find((piece) => isAhead(piece.node))?.start ?? endOf(pieces.at(-1))
}

function placeAt(root: Node, offset: number): Range {
  const pieces = piecesOf(root)
  const place = document.createRange()
  const around = pieces.find((piece) => piece.kind === 'text' && piece.start <= offset && offset <= endOf(piece))
  const before = pieces.findLast((piece) => piece.start < offset)
  if (around) place.setStart(around.node, offset - around.start)
  else if (before && before.kind !== 'block') place.setStartAfter(before.node)
  else place.setStart(before?.node ?? root, 0)
  place.collapse(true)
  return place
}

export function toDomRange(root: Node, { start, end }: TextRange): Range {
  const range = placeAt(root, start)
  const last = placeAt(root, end)
  range.setEnd(last.endContainer, last.endOffset)
  return range
}

/** `null` for a range that isn't wholly inside the field. */
export function toTextRange(root: Node, range?: AbstractRange): TextRange | null {
  if (!range || !root.contains(range.startContainer) || !root.contains(range.endContainer)) return null
  const start = caretTextOffset(root, range.startContainer, range.startOffset)
  return { start, end: range.collapsed ? start : caretTextOffset(root, range.endContainer, range.endOffset) }
}
