import type { ApiMessage } from '../api/chat/messages'
import { formatHourMinute } from '../format/date-values'
import { isFiniteNumber } from '../rules/values'
import { normalizeReactions, type Reaction } from './reactions'

/** Sorts a copy that the server doesn't have yet after every real message. */
export const OPTIMISTIC_SEQUENCE = Number.MAX_SAFE_INTEGER

/** A message as it may come: some servers give the time as `at`, either in ISO form or ready to show. */
export interface MessageSource extends Omit<ApiMessage, 'createdAt' | 'sequence' | 'reactions'> {
  at?: string
  createdAt?: string
  sequence?: number
  reactions?: Reaction[]
}

export interface Message extends MessageSource {
  /** Local hours and minutes. */
  at: string
  /** On its way to the server. */
  pending?: boolean
  /** Refused for good. */
  failed?: boolean
  /** Why it was refused, for a person to read. */
  refusal?: string
  /** Sent without a definite answer: the server may or may not have it. */
  unconfirmed?: boolean
  /** Its author is still writing it. */
  streaming?: boolean
}

type OptionalField = Exclude<
  { [Field in keyof MessageSource]-?: undefined extends MessageSource[Field] ? Field : never }[keyof MessageSource],
  'at' | 'createdAt' | 'reactions'
>

/** All that a message may carry. A new field that isn't named here fails to compile, in place of being dropped. */
const OPTIONAL_FIELDS = Object.keys({
  sequence: true,
  clientId: true,
  tool: true,
  attachment: true,
  attachments: true,
  whisperLink: true,
  quotedMessageId: true,
  quoted: true,
  replyCount: true,
  email: true,
  poll: true,
  pollTallies: true,
  approvalId: true,
  learnedSkillVersionId: true,
  handoffRequestId: true,
} satisfies Record<OptionalField, true>) as OptionalField[]

/** Each names a record of another feature, whose card stands under the message (`messaging/render/hosted-cards.tsx`). */
export const HOSTED_CARD_FIELDS = ['approvalId', 'learnedSkillVersionId', 'handoffRequestId'] as const

const ISO_TIME = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}/

export const clockTime = (iso?: string | null) => formatHourMinute(iso ? new Date(iso) : new Date())

export function normalizeMessage(source: MessageSource): Message {
  const { id, conversationId, authorId, kind, body, at } = source
  const isoAt = at && ISO_TIME.test(at) ? at : undefined
  const createdAt = source.createdAt ?? isoAt
  const given = OPTIONAL_FIELDS.filter((field) => (source[field] ?? null) !== null)
  return {
    id,
    conversationId,
    authorId,
    kind,
    body: body ?? '',
    at: at && !isoAt ? at : clockTime(isoAt ?? createdAt),
    createdAt,
    reactions: normalizeReactions(source.reactions),
    ...Object.fromEntries(given.map((field) => [field, source[field]])),
  }
}

export const sequenceOf = ({ sequence }: { sequence?: number }) => (isFiniteNumber(sequence) ? sequence : null)

/** The message's place in the server's order, if the server has given it one. */
export const storedSequenceOf = (message: { sequence?: number }) =>
  message.sequence === OPTIMISTIC_SEQUENCE ? null : sequenceOf(message)

export const isUndelivered = (message: Message) => Boolean(message.pending || message.failed || message.unconfirmed)

/**
 * The key of a message's row: the same before and after its copy takes the server's id. A client id is its
 * sender's word, so it counts only together with the author.
 */
export const messageKey = ({ id, authorId, clientId }: Pick<Message, 'id' | 'authorId' | 'clientId'>) =>
  clientId ? `${authorId}:${clientId}` : id

/** What a message says, or else the name of its file. */
export const gistOf = ({ body, attachment }: Message) => body.trim() || (attachment?.name.trim() ?? '')
