import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { TEXT_FRAGMENT } from '@/core/rules/knowledge/documents'
import { applyKnownContent, UnknownContent } from './known-content'

type Piece = [name: string, attributes?: object, ...content: Piece[]]

/** A piece named "text" holds one letter, and its attributes are the letter's marks. */
function grow(parent: Y.XmlFragment, [name, attributes = {}, ...content]: Piece): Y.XmlFragment {
  const made = name === 'text' ? new Y.XmlText() : new Y.XmlElement(name)
  parent.push([made])
  if (made instanceof Y.XmlText) {
    made.insert(0, 'x', attributes)
    return parent
  }
  for (const [key, value] of Object.entries(attributes)) made.setAttribute(key, value)
  for (const piece of content) grow(made, piece)
  return made
}

function changeOf(write: (root: Y.XmlFragment) => unknown, doc = new Y.Doc()) {
  const before = Y.encodeStateVector(doc)
  doc.transact(() => write(doc.getXmlFragment(TEXT_FRAGMENT)))
  return Y.encodeStateAsUpdate(doc, before)
}

const nested = (depth: number) => (root: Y.XmlFragment) => {
  let place = root
  for (let level = 0; level < depth; level++) place = grow(place, ['blockquote'])
}
const cell = (attributes = {}): Piece => ['tableCell', attributes, ['paragraph']]
const table = (wide: object, rows: number): Piece => [
  'table',
  {},
  ['tableRow', {}, cell(wide)],
  ...Array.from({ length: rows }, (): Piece => ['tableRow', {}, cell()]),
]

test.each<[string, Piece | ((root: Y.XmlFragment) => unknown)]>([
  ['a cell as wide as a hundred million', table({ colspan: 1e8 }, 0)],
  ['a wide cell above many rows', table({ colspan: 1000 }, 50)],
  [
    'many tables that each lack some cells',
    (root) => Array.from({ length: 300 }, () => grow(root, table({ colspan: 20 }, 2))),
  ],
  ['a heading whose level is an object', ['heading', { level: {} }]],
  ['a heading of a billion signs', ['heading', { level: 1e9 }]],
  ['an unknown mark', ['paragraph', {}, ['text', { glow: {} }]]],
  ['an unknown node', ['script']],
  ['a block that would take its paragraph along', ['paragraph', {}, ['table']]],
  ['5000 nested quotes', nested(5000)],
])('refused: %s', (_, content) => {
  const change = changeOf((root) => (typeof content === 'function' ? content(root) : grow(root, content)))
  expect(() => applyKnownContent(new Y.Doc(), change)).toThrow(UnknownContent)
})

test('a change to what is there is judged too, and none may wait for a missing one', () => {
  const [doc, writer] = [new Y.Doc(), new Y.Doc()]
  const made = changeOf((root) => grow(root, table({ colspan: 3 }, 50)), writer)
  const firstIn = (place: Y.XmlFragment) => place.get(0) as Y.XmlElement<{ colspan: number }>
  const widened = changeOf((root) => firstIn(firstIn(firstIn(root))).setAttribute('colspan', 1000), writer)
  expect(() => applyKnownContent(new Y.Doc(), widened)).toThrow('missing')
  applyKnownContent(doc, made)
  expect(() => applyKnownContent(doc, widened)).toThrow(UnknownContent)
})

test('two people who each delete another item may leave a list without any', () => {
  const item: Piece = ['listItem', {}, ['paragraph', {}, ['text', { bold: {} }]]]
  const list = changeOf((root) => grow(root, ['bulletList', {}, item, item]))
  const docs = [new Y.Doc(), new Y.Doc(), new Y.Doc()]
  for (const doc of docs) applyKnownContent(doc, list)
  const [server = new Y.Doc(), ...writers] = docs
  const deletions = writers.map((doc, at) => changeOf((root) => (root.get(0) as Y.XmlElement).delete(at), doc))
  for (const change of deletions) applyKnownContent(server, change)
  expect(server.getXmlFragment(TEXT_FRAGMENT).toJSON()).toBe('<bulletlist></bulletlist>')
})
