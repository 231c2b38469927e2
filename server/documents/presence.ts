// Yjs's awareness protocol, entry by entry: each is checked against its sender before anyone else sees it.
import * as decoding from 'lib0/decoding'
import * as encoding from 'lib0/encoding'
import { fieldsOf } from '@/core/rules/values'
import type { App } from '../app'
import { broadcast, type Peer, type Room, roomsOf, toBase64 } from './rooms'

const GONE = 'null'

type Entry = [clientId: number, { clock: number; state: string }]

function decode(update: Uint8Array): Entry[] {
  const decoder = decoding.createDecoder(update)
  const entries: Entry[] = []
  for (let left = decoding.readVarUint(decoder); left > 0; left--) {
    entries.push([
      decoding.readVarUint(decoder),
      { clock: decoding.readVarUint(decoder), state: decoding.readVarString(decoder) },
    ])
  }
  return entries
}

export function encodePresence(entries: Entry[]): Uint8Array {
  return encoding.encode((encoder) => {
    encoding.writeVarUint(encoder, entries.length)
    for (const [clientId, { clock, state }] of entries) {
      encoding.writeVarUint(encoder, clientId)
      encoding.writeVarUint(encoder, clock)
      encoding.writeVarString(encoder, state)
    }
  })
}

export const presenceEvent = ({ documentId }: Room, entries: Entry[]) =>
  ({ type: 'doc.awareness', documentId, updateB64: toBase64(encodePresence(entries)) }) as const

/** A person's new socket may take over a client id, since the old one can look alive for minutes. */
function isOwn(room: Room, peer: Peer, [clientId, { state }]: Entry): boolean {
  const holder = room.presence.get(clientId)?.peer
  if (state === GONE) return holder === peer
  const named = fieldsOf(fieldsOf(JSON.parse(state)).user).id
  return named === peer.participantId && (!holder || holder.participantId === named)
}

export function acceptPresence(app: App, room: Room, update: Uint8Array, peer: Peer): void {
  const own = decode(update).filter((entry) => isOwn(room, peer, entry))
  for (const [clientId, entry] of own) {
    if (entry.state === GONE) room.presence.delete(clientId)
    else room.presence.set(clientId, { ...entry, peer })
  }
  if (own.length > 0) broadcast(app, room, presenceEvent(room, own), peer)
}

export function leaveRoom(app: App, room: Room, peer: Peer): void {
  const own = [...room.presence].filter(([, entry]) => entry.peer === peer)
  acceptPresence(
    app,
    room,
    encodePresence(own.map(([clientId, { clock }]) => [clientId, { clock, state: GONE }])),
    peer,
  )
  if (room.peers.delete(peer) && room.peers.size === 0) roomsOf(app).delete(room.documentId)
}
