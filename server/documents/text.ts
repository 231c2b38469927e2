// A document as Markdown, for those who don't edit it live.
import type { JSONContent } from '@tiptap/core'
import { prosemirrorJSONToYXmlFragment, yXmlFragmentToProsemirrorJSON } from '@tiptap/y-tiptap'
import * as Y from 'yjs'
import { cutText } from '@/core/format/excerpts'
import { TEXT_FRAGMENT } from '@/core/rules/knowledge/documents'
import { collapseSpaces } from '@/core/rules/values'
import type { App } from '../app'
import { invalid } from '../http/refusal'
import { fromMarkdown } from './from-markdown'
import { schema } from './known-content'
import type { DocumentRecord } from './records'
import { loadDoc, saveUpdate } from './rooms'
import { toMarkdown } from './to-markdown'

const read = (doc: Y.Doc) => toMarkdown(yXmlFragmentToProsemirrorJSON(doc.getXmlFragment(TEXT_FRAGMENT)))
const write = (doc: Y.Doc, content: JSONContent) =>
  prosemirrorJSONToYXmlFragment(schema, content, doc.getXmlFragment(TEXT_FRAGMENT))

export const textOf = (app: App, { id }: DocumentRecord) => read(loadDoc(app, id))

const PREVIEW_LENGTH = 160

function wordsOf({ type, text, attrs, content = [] }: JSONContent): string {
  return type === 'mention' ? `@${attrs?.label}` : (text ?? `${content.map(wordsOf).join('')} `)
}

/** Its first words on one line, without any sign of Markdown. */
export function previewOf(markdown: string): string {
  const words = collapseSpaces(wordsOf(fromMarkdown(cutText(markdown, 4 * PREVIEW_LENGTH))))
  return words.length > PREVIEW_LENGTH ? `${cutText(words, PREVIEW_LENGTH - 1)}…` : words
}

/** Markdown holds a stored picture by its key alone. Only those that the document may show get an address that loads. */
function withPictures(app: App, document: DocumentRecord, node: JSONContent): JSONContent {
  const { attrs, content } = node
  if (node.type === 'image' && document.fileKeys?.includes(attrs?.storageKey))
    return { ...node, attrs: { ...attrs, src: app.vault.address(attrs?.storageKey) } }
  return { ...node, content: content?.map((inner) => withPictures(app, document, inner)) }
}

/** In a write. Open editors get it as one edit, which leaves the unchanged blocks alone. */
export function writeText(app: App, document: DocumentRecord, markdown: string, authorId: string): void {
  const doc = loadDoc(app, document.id)
  const updates: Uint8Array[] = []
  doc.on('update', (update) => updates.push(update))
  write(doc, withPictures(app, document, fromMarkdown(markdown)))
  if (updates.length > 0) saveUpdate(app, document, doc, Y.mergeUpdates(updates), authorId)
}

/** On one line. Reading thousands of them would hold the server for minutes. */
const NESTED_TOO_DEEPLY = /^[ \t]*(?:(?:[-+*]|\d{1,9}[.)])[ \t]+|>[ \t]*){100}/m

/** The text as a document gives it back. An odd nesting of marks may take a second round to settle. */
export function asKeptByDocument(markdown: string, rounds = 4): string {
  if (NESTED_TOO_DEEPLY.test(markdown)) throw invalid('Its lists and quotations are nested too deeply')
  const doc = new Y.Doc()
  write(doc, fromMarkdown(markdown))
  const kept = read(doc)
  return kept === markdown || rounds === 1 ? kept : asKeptByDocument(kept, rounds - 1)
}
