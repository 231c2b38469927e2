// An employee writes as one more peer: with a copy of its own, a caret, and an update for each letter.
import * as Y from 'yjs'
import { TEXT_FRAGMENT, userColor } from '@/core/rules/knowledge/documents'
import type { App } from '../app'
import { employeeOf } from '../company/participants'
import type { EmployeeRecord } from '../employees/records'
import { SECOND } from '../time'
import { acceptPresence, encodePresence, leaveRoom } from './presence'
import type { DocumentRecord } from './records'
import { acceptUpdate, fromBase64, openRoom, type Peer } from './rooms'

const READING_MS = 4 * SECOND
const LETTER_MS = 110

/** Adds a paragraph at the end. */
async function typeParagraph(app: App, documentId: string, { id, name }: EmployeeRecord, text: string): Promise<void> {
  const room = openRoom(app, documentId)
  const doc = new Y.Doc()
  Y.applyUpdate(doc, Y.encodeStateAsUpdate(room.doc))
  const peer: Peer = {
    participantId: id,
    send: (event) => event.type === 'doc.update' && Y.applyUpdate(doc, fromBase64(event.updateB64), peer),
  }
  room.peers.add(peer)
  doc.on('update', (update, origin) => {
    const document = app.db.documents.get(documentId)
    if (origin !== peer && document) acceptUpdate(app, room, document, update, peer)
  })

  let clock = 0
  function show(caret?: Y.RelativePosition) {
    const state = JSON.stringify({
      user: { id, name, color: userColor(id) },
      cursor: caret && { anchor: caret, head: caret },
    })
    acceptPresence(app, room, encodePresence([[doc.clientID, { clock: ++clock, state }]]), peer)
  }

  try {
    show()
    await app.timers.wait(READING_MS * app.settings.pace)
    const line = new Y.XmlText()
    const paragraph = new Y.XmlElement('paragraph')
    paragraph.insert(0, [line])
    doc.getXmlFragment(TEXT_FRAGMENT).push([paragraph])
    for (const letter of text) {
      line.insert(line.length, letter)
      show(Y.createRelativePositionFromTypeIndex(line, line.length))
      await app.timers.wait(LETTER_MS * app.settings.pace)
    }
  } finally {
    leaveRoom(app, room, peer)
  }
}

export function writeAwaitedText(app: App, document: DocumentRecord): void {
  const { awaitedText, companyId, id } = document
  if (!awaitedText) return
  app.store.write(() => app.db.documents.update(document, { awaitedText: null }))
  const employee = employeeOf(app, companyId, awaitedText.employeeId)
  if (employee) typeParagraph(app, id, employee, awaitedText.text).catch(app.reportFault)
}
