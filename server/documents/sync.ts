// What must never break:
// 1. A subscriber gets the whole state and every later change: it joins the room in the turn in which the state is read.
// 2. A change is saved before it is relayed.
// 3. Session and rights are checked at every frame, so that a withdrawn right stops the next keystroke.
// 4. Only a real change is refused. Every window answers "doc.sync" with an update, which repeats all deletions.
// 5. A frame that can't be read, or whose change no editor could show, is refused, and costs neither the document nor
//    the socket.
import * as Y from 'yjs'
import type { EventFields } from '@/core/api/events'
import { fitsSyncFrame } from '@/core/rules/knowledge/documents'
import type { App } from '../app'
import { nameOf } from '../company/participants'
import { projectAudience } from '../company/project-access'
import type { MemberRecord } from '../company/records'
import type { Body } from '../http/body'
import { identify } from '../http/identity'
import { memberOf } from '../http/membership'
import { inMemory } from '../memory'
import { frameHandlers, onDisconnect } from '../realtime/event-socket'
import type { Connection } from '../realtime/hub'
import { writeAwaitedText } from './employee-peer'
import { UnknownContent } from './known-content'
import { acceptPresence, leaveRoom, presenceEvent } from './presence'
import type { DocumentRecord } from './records'
import { mayEdit } from './rights'
import { acceptUpdate, fromBase64, openRoom, type Peer, roomsOf, toBase64 } from './rooms'

const MAX_PRESENCE_LENGTH = 16_000

const peersOf = inMemory(() => new WeakMap<Connection, Peer>())

function peerOf(app: App, connection: Connection): Peer {
  const peer = peersOf(app).get(connection) ?? {
    participantId: connection.userId,
    send: (event) =>
      identify(app, connection.sessionId) ? app.hub.send(connection, event) : connection.socket.close(),
  }
  peersOf(app).set(connection, peer)
  return peer
}

interface Visit {
  peer: Peer
  member: MemberRecord
  document: DocumentRecord
  frame: Body
  refuse(error: EventFields['doc.error']['error']): void
}

/** A frame about a document that its sender may see. */
function onFrame(type: string, handle: (app: App, visit: Visit) => void) {
  return frameHandlers.with({
    type,
    handle(app, connection, frame) {
      const documentId = frame.text('documentId')
      const peer = peerOf(app, connection)
      const refuse: Visit['refuse'] = (error) => peer.send({ type: 'doc.error', documentId, error })
      const document = app.db.documents.get(documentId)
      const member =
        document && identify(app, connection.sessionId) && memberOf(app, document.companyId, connection.userId)
      if (!member || !projectAudience(app, document).members.includes(member.userId)) return refuse('not_found')
      handle(app, { peer, member, document, frame, refuse })
    },
  })
}

function subscribe(app: App, { peer, document }: Visit): void {
  const room = openRoom(app, document.id)
  room.peers.add(peer)
  peer.send({ type: 'doc.sync', documentId: document.id, stateB64: toBase64(Y.encodeStateAsUpdate(room.doc)) })
  peer.send(presenceEvent(room, [...room.presence]))
  writeAwaitedText(app, document)
}

function joinedRoom(app: App, { peer, document }: Visit) {
  const room = roomsOf(app).get(document.id)
  return room?.peers.has(peer) ? room : undefined
}

/** Naming a file's key isn't enough to share it: it must be the editor's own, or stand in a document that they see. */
function sharePictures(app: App, { member, document }: Visit, update: Uint8Array): void {
  const { files, documents } = app.db
  const keys = Y.decodeUpdate(update)
    .structs.flatMap((struct) =>
      struct instanceof Y.Item && struct.content instanceof Y.ContentAny ? struct.content.arr : [],
    )
    .filter((key) => files.get(key)?.companyId === document.companyId && !document.fileKeys?.includes(key))
  const shows = (key: string) => (other: DocumentRecord) =>
    other.fileKeys?.includes(key) && projectAudience(app, other).members.includes(member.userId)
  const shared = keys.filter(
    (key) => files.get(key)?.ownerId === member.userId || documents.by('company', document.companyId).some(shows(key)),
  )
  if (shared.length > 0)
    app.store.write(() => documents.update(document, { fileKeys: [...(document.fileKeys ?? []), ...shared] }))
}

function change(app: App, visit: Visit) {
  const { peer, member, document, frame, refuse } = visit
  const room = joinedRoom(app, visit)
  const update = fromBase64(frame.rawText('updateB64', Infinity))
  if (!room) return refuse('not_subscribed')
  if (!fitsSyncFrame(update, document.id)) return refuse('too_large')
  try {
    if (Y.snapshotContainsUpdate(Y.snapshot(room.doc), update)) return
    if (!mayEdit(app, member, document)) return refuse('read_only')
    sharePictures(app, visit, update)
    acceptUpdate(app, room, document, update, peer)
  } catch (error) {
    refuse(error instanceof UnknownContent ? 'unknown_content' : 'bad_update')
  }
}

function showPresence(app: App, visit: Visit): void {
  const room = joinedRoom(app, visit)
  try {
    if (room) acceptPresence(app, room, fromBase64(visit.frame.text('updateB64', MAX_PRESENCE_LENGTH)), visit.peer)
  } catch {
    visit.refuse('bad_update')
  }
}

function relayMention(app: App, { member: { userId }, document, frame }: Visit): void {
  const { companyId, members: readers } = projectAudience(app, document)
  const mentionedIds = frame.texts('mentionedIds')
  const about = { documentId: document.id, documentTitle: document.title, mentionerName: nameOf(app, userId) ?? '' }
  app.hub.emit(
    { companyId, members: mentionedIds.filter((id) => readers.includes(id)) },
    { type: 'doc.mention', mentionerId: userId, mentionedIds, ...about },
  )
}

export const syncHooks = [
  onFrame('doc.subscribe', subscribe),
  onFrame('doc.update', change),
  onFrame('doc.awareness', showPresence),
  onFrame('doc.mention.notify', relayMention),
  frameHandlers.with({
    type: 'doc.unsubscribe',
    handle(app, connection, frame) {
      const room = roomsOf(app).get(frame.text('documentId'))
      if (room) leaveRoom(app, room, peerOf(app, connection))
    },
  }),
  onDisconnect.with((app, connection) => {
    for (const room of roomsOf(app).values()) leaveRoom(app, room, peerOf(app, connection))
  }),
]
