import type { Reaction as ApiReaction } from '../api/chat/messages'
import { getUserId } from '../session/session'

export interface Reaction extends Omit<ApiReaction, 'users'> {
  users?: string[]
  mine?: boolean
}

/** No reactions are no list. */
export type Reactions = Reaction[] | undefined

export function normalizeReactions(reactions?: Reaction[] | null): Reactions {
  const me = getUserId()
  if (!reactions?.length) return undefined
  return reactions.map((reaction) => ({ ...reaction, mine: me !== null && (reaction.users?.includes(me) ?? false) }))
}

function dropEmptyReactions(reactions: Reaction[]): Reactions {
  const left = reactions.filter((reaction) => reaction.count > 0)
  return left.length ? left : undefined
}

/** The server's counts in the order that is on screen, so that no chip moves under the pointer. */
export function mergeReactions(local: Reactions, server: Reactions): Reactions {
  const fresh = new Map(server?.map((reaction) => [reaction.emoji, reaction]))
  const order = new Set([...(local ?? []).map((reaction) => reaction.emoji), ...fresh.keys()])
  return dropEmptyReactions([...order].flatMap((emoji) => fresh.get(emoji) ?? []))
}

export function hasReacted(reactions: Reactions, emoji: string): boolean {
  const me = getUserId()
  const entry = reactions?.find((reaction) => reaction.emoji === emoji)
  return Boolean(entry?.mine || (me && entry?.users?.includes(me)))
}

export function toggleReactionLocal(reactions: Reactions, emoji: string): Reactions {
  const me = getUserId()
  const mine = !hasReacted(reactions, emoji)
  function toggled({ count, users }: Pick<Reaction, 'count' | 'users'>): Reaction {
    const others = users?.filter((user) => user !== me)
    return { emoji, mine, count: count + (mine ? 1 : -1), users: mine && me ? [...(others ?? []), me] : others }
  }
  if (!reactions?.some((reaction) => reaction.emoji === emoji)) return [...(reactions ?? []), toggled({ count: 0 })]
  return dropEmptyReactions(reactions.map((reaction) => (reaction.emoji === emoji ? toggled(reaction) : reaction)))
}
