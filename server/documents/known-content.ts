// A change may bring only what every editor can draw. On the rest an editor freezes, or deletes the text around it.
import { getSchema } from '@tiptap/core'
import type { ContentMatch, NodeType } from '@tiptap/pm/model'
import * as Y from 'yjs'
import { DocumentMention, SCHEMA_EXTENSIONS } from '@/core/documents/schema'
import { TEXT_FRAGMENT } from '@/core/rules/knowledge/documents'
import { sumOf } from '@/core/rules/lists'

export const schema = getSchema([...SCHEMA_EXTENSIONS, DocumentMention])

export class UnknownContent extends Error {}

const MOST_NESTED = 200
/** Of all tables together. An editor fills their gaps with cells, some 7000 a second. */
const MOST_MISSING_CELLS = 10_000

type Check = (value: unknown) => boolean

const isPlain: Check = (value) => value === null || typeof value !== 'object'
const isCount: Check = (value) => Number.isInteger(value) && Number(value) > 0
const ATTRIBUTES = new Map<string, Check>([
  ['level', (value) => isCount(value) && Number(value) <= 6],
  ['colspan', isCount],
  ['rowspan', isCount],
  ['colwidth', (value) => value === null || (Array.isArray(value) && value.every(Number.isFinite))],
])
const hasKnownValues = (attributes: object) =>
  Object.entries(attributes).every(([name, value]) => (ATTRIBUTES.get(name) ?? isPlain)(value))

/** In any place and number: what two people delete at the same time may leave a list without items. */
function mayHold(parent: NodeType, child: string): boolean {
  const matches = new Set<ContentMatch>([parent.contentMatch])
  for (const match of matches) {
    for (let at = 0; at < match.edgeCount; at++) {
      const { type, next } = match.edge(at)
      if (type.name === child) return true
      matches.add(next)
    }
  }
  return false
}

function missingCells(table: Y.XmlElement): number {
  /** For each row, how many columns are free again from there on. */
  const freed = new Map<number, number>()
  const rows = table.toArray() as Y.XmlElement[]
  let [cells, width, widest] = [0, 0, 0]
  for (const [at, row] of rows.entries()) {
    width -= freed.get(at) ?? 0
    for (const cell of row.toArray() as Y.XmlElement[]) {
      const { colspan = 1, rowspan = 1 }: { colspan?: number; rowspan?: number } = cell.getAttributes()
      freed.set(at + rowspan, (freed.get(at + rowspan) ?? 0) + colspan)
      width += colspan
      cells++
    }
    widest = Math.max(widest, width)
  }
  return widest * rows.length - cells
}

function isKnownText(text: Y.XmlText): boolean {
  const pieces: { insert: unknown; attributes?: object }[] = text.toDelta()
  return pieces.every(
    ({ insert, attributes = {} }) =>
      typeof insert === 'string' &&
      // Marks that may overlap carry a hash after their name.
      Object.entries(attributes).every(
        ([name, values]) => schema.marks[name.replace(/--.{8}$/, '')] && hasKnownValues(Object(values)),
      ),
  )
}

type Piece = Pick<Y.AbstractType<unknown>, '_item'>

/** With all that is new within it. */
function isKnown(piece: Piece, depth: number, isNew: (piece: Piece) => boolean): boolean {
  if (piece instanceof Y.XmlText) return isKnownText(piece)
  if (!(piece instanceof Y.XmlFragment) || depth > MOST_NESTED) return false
  const type = piece instanceof Y.XmlElement ? schema.nodes[piece.nodeName] : schema.topNodeType
  if (!type || (piece instanceof Y.XmlElement && !hasKnownValues(piece.getAttributes()))) return false
  const isKnownChild = (child: Piece) =>
    mayHold(type, child instanceof Y.XmlElement ? child.nodeName : 'text') && isKnown(child, depth + 1, isNew)
  return piece.toArray().filter(isNew).every(isKnownChild)
}

/** When it throws, the document holds the change all the same, and must be loaded again. */
export function applyKnownContent(doc: Y.Doc, update: Uint8Array): void {
  const text = doc.getXmlFragment(TEXT_FRAGMENT)
  const waiting = doc.store.pendingStructs
  doc.transact(({ changed, beforeState }) => {
    Y.applyUpdate(doc, update)
    // It would join the text later, with somebody else's change.
    if (doc.store.pendingStructs && doc.store.pendingStructs !== waiting)
      throw new Error('The change builds on one that is missing')
    const isNew = ({ _item: item }: Piece) => !!item && item.id.clock >= (beforeState.get(item.id.client) ?? 0)
    const pieces = [...changed.keys()].filter(({ _item }) => !_item?.deleted)
    const isAllKnown = pieces.every((piece) => {
      let [depth, root] = [0, piece]
      for (; root.parent; root = root.parent) depth++
      return !Object.is(root, text) || isKnown(piece, depth, isNew)
    })
    // Letters alone change no table.
    const tables = pieces.some((piece) => piece instanceof Y.XmlFragment) ? text.querySelectorAll('table') : []
    if (!isAllKnown || sumOf(tables as Y.XmlElement[], missingCells) > MOST_MISSING_CELLS)
      throw new UnknownContent('An editor could not show the change')
  })
}
