// On screen is always the server's last word plus the person's taps that are still on their way. So a failure
// takes back one tap and nobody else's reaction, and quick taps neither flicker nor overtake each other.
import { api } from '../api'
import { keepIfSame, withItem } from '../collections'
import { onContextChange, rememberContext } from '../session/session'
import { changeMessages, followMessageEvents, useMessages } from '../stores/messages'
import { onEvent } from '../transport/events'
import { isUndelivered, type Message } from './message'
import { hasReacted, mergeReactions, normalizeReactions, type Reactions, toggleReactionLocal } from './reactions'

interface Tap {
  emoji: string
  on: boolean
}

const withTap = (reactions: Reactions, { emoji, on }: Tap) =>
  hasReacted(reactions, emoji) === on ? reactions : toggleReactionLocal(reactions, emoji)

const queues = new Map<string, (tap: Tap) => Promise<void>>()
onContextChange(() => queues.clear())

function queueFor({ id, conversationId, reactions }: Message) {
  const isSameContext = rememberContext()
  const taps: Tap[] = []
  let confirmed = reactions
  let last = Promise.resolve()

  function show() {
    const wanted = taps.reduce(withTap, confirmed)
    changeMessages(conversationId, (list) =>
      withItem(list, id, (held) => keepIfSame(held, { ...held, reactions: mergeReactions(held.reactions, wanted) })),
    )
  }

  followMessageEvents()
  const stopHearing = onEvent('message.reactions', (event) => {
    if (event.messageId !== id || !isSameContext()) return
    confirmed = normalizeReactions(event.reactions)
    show()
  })

  async function send(tap: Tap) {
    // The request toggles: after a failed tap, the one that was to undo it has nothing left to do.
    if (!isSameContext() || hasReacted(confirmed, tap.emoji) === tap.on) return
    const before = confirmed
    try {
      const answer = await api.toggleReaction(id, tap.emoji)
      // An event heard meanwhile may be newer than the answer.
      confirmed = confirmed === before ? normalizeReactions(answer.reactions) : withTap(confirmed, tap)
    } catch (error) {
      console.warn('[reactions] toggle failed', error)
    }
  }

  function finish() {
    taps.shift()
    if (!taps.length) stopHearing()
    if (!isSameContext()) return
    if (!taps.length) queues.delete(id)
    show()
  }

  return (tap: Tap) => {
    taps.push(tap)
    show()
    last = last.then(() => send(tap)).then(finish)
    return last
  }
}

function findMessage(messageId: string): Message | undefined {
  for (const list of Object.values(useMessages.getState().byConvo)) {
    const message = list.findLast(({ id }) => id === messageId)
    if (message) return message
  }
}

export async function toggleReactionOptimistic(messageId: string, emoji: string): Promise<void> {
  const message = findMessage(messageId)
  if (!message || isUndelivered(message)) return
  const enqueue = queues.get(messageId) ?? queueFor(message)
  queues.set(messageId, enqueue)
  await enqueue({ emoji, on: !hasReacted(message.reactions, emoji) })
}
