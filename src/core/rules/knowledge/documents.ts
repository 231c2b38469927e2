// What both ends of a shared document agree on.
import { colorForId } from '../tone'

/** The XML fragment that holds the rich text. */
export const TEXT_FRAGMENT = 'default'

/** Of one "doc.update" as JSON. The socket's own limit lies above it: a closed socket would send the frame again. */
const SYNC_FRAME_LIMIT = 2 ** 20

export function fitsSyncFrame(update: Uint8Array, documentId: string): boolean {
  const envelope = JSON.stringify({ type: 'doc.update', documentId, updateB64: '' })
  return envelope.length + Math.ceil(update.length / 3) * 4 <= SYNC_FRAME_LIMIT
}

export interface PresenceUser {
  user: { id: string; name: string; color: string }
}

// biome-ignore format: a palette
const USER_COLORS = [
  '#f97316', '#ef4444', '#ec4899', '#a855f7', '#6366f1', '#3b82f6',
  '#0ea5e9', '#14b8a6', '#10b981', '#84cc16', '#eab308', '#f59e0b',
] as const

export const userColor = (id: string): string => colorForId(id, USER_COLORS)
