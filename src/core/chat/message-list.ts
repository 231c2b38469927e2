// A conversation's messages: one unbroken run in the server's order, then the copies in the order written. No
// function here replaces a message that hasn't changed, and only `mergeMessages`, which takes whole pages, sorts.
import { keepIfSame, withItem } from '../collections'
import { isUndelivered, type Message, messageKey, OPTIMISTIC_SEQUENCE, sequenceOf, storedSequenceOf } from './message'

export const NO_MESSAGES: Message[] = []

const placeOf = (message: Message) => sequenceOf(message) ?? OPTIMISTIC_SEQUENCE + 1

const sortBySequence = (list: Message[]) => list.toSorted((a, b) => placeOf(a) - placeOf(b))

export function oldestSequence(list: Message[]): number | null {
  return list[0] ? storedSequenceOf(list[0]) : null
}

const newestStoredIndex = (list: Message[]) => list.findLastIndex((message) => storedSequenceOf(message) !== null)

export const newestSequence = (list: Message[]) => list[newestStoredIndex(list)]?.sequence ?? null

export const undeliveredOf = (list: Message[]) => list.slice(newestStoredIndex(list) + 1).filter(isUndelivered)

function adjustReplyCount(list: Message[], messageId: string | null | undefined, delta: number): Message[] {
  if (!messageId || !delta) return list
  return withItem(list, messageId, (root) => ({ ...root, replyCount: Math.max(0, (root.replyCount ?? 0) + delta) }))
}

const isSameMessage = (held: Message, fresh: Message) =>
  held.id === fresh.id || (!!fresh.clientId && held.clientId === fresh.clientId && held.authorId === fresh.authorId)

export const findHeld = (list: Message[], fresh: Message) => list.findLast((held) => isSameMessage(held, fresh))

/** The server counts neither undelivered replies nor those it stored after writing its answer. */
function renewed(held: Message, fresh: Message, replies = held.replyCount ?? 0): Message {
  const replyCount = replies > (fresh.replyCount ?? 0) ? replies : fresh.replyCount
  return keepIfSame(held, { ...fresh, clientId: fresh.clientId ?? held.clientId, replyCount })
}

/** The same in every tab, also for copies of the same millisecond. */
const writingOrder = (copy: Message) => `${copy.createdAt} ${copy.clientId}`

function insert(list: Message[], message: Message): Message[] {
  const place = placeOf(message)
  const precedes = (each: Message) =>
    isUndelivered(each) && isUndelivered(message) ? writingOrder(each) < writingOrder(message) : placeOf(each) <= place
  const next = list.slice()
  next.splice(list.findLastIndex(precedes) + 1, 0, message)
  return next
}

/** Adds a message that the list can't hold yet. */
export const addMessage = (list: Message[], message: Message): Message[] =>
  adjustReplyCount(insert(list, message), message.quotedMessageId, 1)

/** Puts one message in its place, instead of whatever stood for it. */
export function placeMessage(list: Message[], fresh: Message): Message[] {
  const held = findHeld(list, fresh)
  if (!held) return addMessage(list, fresh)
  const message = renewed(held, fresh)
  if (message === held) return list
  const others = list.filter((each) => !isSameMessage(each, fresh))
  return insert(others, message)
}

/** Whether messages are missing between the list's newest and this one. */
export const liesAhead = (list: Message[], { sequence = 0 }: { sequence?: number }) =>
  sequence > (newestSequence(list) ?? sequence) + 1

/**
 * For a message of the server that comes alone. It joins the run only where it touches it: an older one is left to
 * the older pages, and one that lies ahead to the page that closes the gap. Until then its copy stays, unmarked.
 */
export function admitMessage(list: Message[], fresh: Message): Message[] {
  const held = findHeld(list, fresh)
  if (liesAhead(list, fresh)) {
    const standIn = (copy: Message) => renewed(copy, { ...fresh, sequence: OPTIMISTIC_SEQUENCE })
    return held ? withItem(list, held.id, standIn) : list
  }
  if (placeOf(fresh) >= (oldestSequence(list) ?? 0) - 1) return placeMessage(list, fresh)
  return held ? list.filter((each) => each !== held) : list
}

export function removeMessage(list: Message[], messageId: string): Message[] {
  const message = list.findLast((each) => each.id === messageId)
  if (!message) return list
  return adjustReplyCount(list.toSpliced(list.lastIndexOf(message), 1), message.quotedMessageId, -1)
}

/** A root that lies outside the fetched page still learns of the replies inside it. */
function withRepliesCounted(list: Message[]): Message[] {
  const counts = new Map<string, number>()
  for (const { quotedMessageId: rootId } of list) if (rootId) counts.set(rootId, (counts.get(rootId) ?? 0) + 1)
  return list.map((message) => {
    const replyCount = counts.get(message.id) ?? 0
    return replyCount > (message.replyCount ?? 0) ? { ...message, replyCount } : message
  })
}

export function mergeMessages(known: Message[] | undefined, fetched: Message[]): Message[] {
  if (!known?.length) return fetched
  const knownById = new Map(known.map((message) => [message.id, message]))
  const fresh = fetched.map((message) => {
    const held = knownById.get(message.id)
    return held ? renewed(held, message, 0) : message
  })
  const replaced = new Set(fresh.flatMap((message) => [message.id, messageKey(message)]))
  const kept = known.filter((message) => !replaced.has(message.id) && !replaced.has(messageKey(message)))
  const merged = withRepliesCounted(sortBySequence([...fresh, ...kept]))
  const unchanged = merged.length === known.length && merged.every((message, index) => message === known[index])
  return unchanged ? known : merged
}

/** For the newest page. Of two runs that don't touch, the newer stays. */
export function mergeLatest(known: Message[], fetched: Message[]): Message[] {
  if (!fetched[0]) return known
  if (known[0] && oldestSequence(known) !== null && liesAhead(fetched, known[0])) return known
  const kept = liesAhead(known, fetched[0]) ? undeliveredOf(known) : known
  return mergeMessages(kept, fetched)
}
