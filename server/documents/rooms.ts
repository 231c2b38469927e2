// A room is an open document and its peers: people's windows, and employees at work.
import * as Y from 'yjs'
import type { RealtimeEvent } from '@/core/api/events'
import type { App } from '../app'
import { projectAudience } from '../company/project-access'
import { newId } from '../ids'
import { inMemory } from '../memory'
import { now, SECOND } from '../time'
import { applyKnownContent } from './known-content'
import type { DocumentRecord } from './records'

const MOST_STORED_UPDATES = 500
const ANNOUNCE_EVERY_MS = 5 * SECOND

export interface Peer {
  participantId: string
  send(event: RealtimeEvent): void
}

export interface Room {
  documentId: string
  doc: Y.Doc
  peers: Set<Peer>
  /** By Yjs client id. */
  presence: Map<number, { peer: Peer; clock: number; state: string }>
}

export const roomsOf = inMemory(() => new Map<string, Room>())

/** By document: whether its text has changed again since the last announcement. */
const pausesOf = inMemory(() => new Map<string, boolean>())

export const toBase64 = (bytes: Uint8Array) => Buffer.from(bytes).toString('base64')
export const fromBase64 = (text: string) => Buffer.from(text, 'base64')

export function loadDoc({ db }: App, documentId: string): Y.Doc {
  const doc = new Y.Doc()
  doc.transact(() => {
    for (const { updateB64 } of db.documentUpdates.by('document', documentId)) Y.applyUpdate(doc, fromBase64(updateB64))
  })
  return doc
}

export function openRoom(app: App, documentId: string): Room {
  const rooms = roomsOf(app)
  const room = rooms.get(documentId) ?? {
    documentId,
    doc: loadDoc(app, documentId),
    peers: new Set(),
    presence: new Map(),
  }
  rooms.set(documentId, room)
  return room
}

/** To all but the sender, as far as they may see the document at this moment. */
export function broadcast(app: App, room: Room, event: RealtimeEvent, sender?: Peer): void {
  const document = app.db.documents.get(room.documentId)
  const readers = document ? projectAudience(app, document).members : []
  for (const peer of room.peers) {
    if (peer !== sender && (readers.includes(peer.participantId) || app.db.employees.get(peer.participantId)))
      peer.send(event)
  }
}

export function announceDocument(app: App, document: DocumentRecord): DocumentRecord {
  app.hub.emit(projectAudience(app, document), { type: 'doc.changed', documentId: document.id })
  return document
}

/** At once, and then at most once for each pause while the typing goes on. */
function announceEdit(app: App, documentId: string): void {
  const pauses = pausesOf(app)
  const document = app.db.documents.get(documentId)
  const isPausing = pauses.has(documentId)
  pauses.set(documentId, isPausing)
  if (isPausing) return
  if (document) announceDocument(app, document)
  app.timers.after(ANNOUNCE_EVERY_MS, () => {
    const changedAgain = pauses.get(documentId)
    pauses.delete(documentId)
    if (changedAgain) announceEdit(app, documentId)
  })
}

/** In a write. `doc` holds the update already; the room's other peers get it once it is saved. */
export function saveUpdate(
  app: App,
  document: DocumentRecord,
  doc: Y.Doc,
  update: Uint8Array,
  by: Peer | string,
): void {
  const { documentUpdates, documents } = app.db
  const { id: documentId, companyId } = document
  const updateB64 = toBase64(update)
  const stored = documentUpdates.by('document', documentId)
  const compacts = stored.length >= MOST_STORED_UPDATES
  if (compacts) documentUpdates.remove(stored)
  const kept = compacts ? toBase64(Y.encodeStateAsUpdate(doc)) : updateB64
  documentUpdates.put({ id: newId('update-'), companyId, documentId, updateB64: kept })
  const sender = typeof by === 'string' ? undefined : by
  documents.update(document, { updatedAt: now(), updatedBy: typeof by === 'string' ? by : by.participantId })

  app.store.afterSave(() => {
    const room = roomsOf(app).get(documentId)
    if (room && room.doc !== doc) Y.applyUpdate(room.doc, update)
    if (room) broadcast(app, room, { type: 'doc.update', documentId, updateB64 }, sender)
    announceEdit(app, documentId)
  })
}

/** A peer's change. If it can't be applied or saved, the room goes back to what is stored. */
export function acceptUpdate(app: App, room: Room, document: DocumentRecord, update: Uint8Array, peer: Peer): void {
  try {
    applyKnownContent(room.doc, update)
    app.store.write(() => saveUpdate(app, document, room.doc, update, peer))
  } catch (error) {
    room.doc = loadDoc(app, room.documentId)
    throw error
  }
}
