import type { Poll, PollMode } from '@/core/api/chat/messages'
import type { App } from '../app'
import { sampleKey } from '../files/sample-files'
import type { SampleName } from '../files/samples/samples'
import { pollDraft, tallyOf } from '../messaging/polls'
import { appendMessage, createConversation, type MessageDraft, systemRow } from '../messaging/post'
import type { ConversationRecord, MarksRecord } from '../messaging/records'
import { marksOf, messagesOf } from '../messaging/views'
import { at, type Moment } from './moment'

type Extras = Partial<MessageDraft> & { files?: SampleName[]; likes?: Record<string, string[]> }

/** A message; an object in place of the text makes it a system row. */
export type Line = [when: Moment, authorId: string, body: string | Parameters<typeof systemRow>[1], extras?: Extras]

export interface Chat extends Partial<ConversationRecord> {
  id: string
  members: string[]
  lines: Line[]
  /** By person. Whoever isn't named has read everything. */
  marks?: Record<string, Partial<MarksRecord> & { unread?: number }>
}

export const direct = (id: string, members: [string, string], lines: Line[], marks?: Chat['marks']): Chat => ({
  id,
  kind: 'direct',
  ownerId: null,
  members,
  lines,
  marks,
})

export const tool = (
  name: string,
  arg: string,
  detail: string,
  status: string,
  icon?: 'db' | 'figma' | 'github',
): Extras => ({
  kind: 'tool',
  tool: { name, arg, detail, status, icon },
})

/** `votes` holds each option's text and its voters. */
export function poll(question: string, mode: PollMode, votes: Record<string, string[]>, state?: Partial<Poll>): Extras {
  const draft = pollDraft({ question, mode, options: Object.keys(votes), expiresInMinutes: null })
  const pollTallies = draft.poll.options.map(({ id, text }) => tallyOf(id, votes[text] ?? []))
  return { ...draft, poll: { ...draft.poll, ...state }, pollTallies }
}

export const joined = (when: Moment, id: string, actorId?: string): Line => [
  when,
  id,
  { kind: 'joined', participantId: id, actorId },
]

export const notice = (noticeKind: string, text: string, more?: object) => ({
  kind: 'notice',
  noticeKind,
  text,
  ...more,
})

export const failedRun = (text: string, failure: object) =>
  notice('byoa_engine_failed', text, { failure: { hint: text, ...failure } })

function toDraft(
  app: App,
  companyId: string,
  [when, authorId, body, { files, likes, ...extras } = {}]: Line,
): MessageDraft {
  return {
    ...(typeof body === 'string' ? { authorId, body } : systemRow(authorId, body)),
    createdAt: at(when),
    fileKeys: files?.map((sample) => sampleKey(app, companyId, sample)),
    reactions: likes && Object.entries(likes).map(([emoji, users]) => ({ emoji, count: users.length, users })),
    ...extras,
  }
}

/** A group unless it says otherwise, owned by its first member. */
export function addChats(app: App, companyId: string, chats: Chat[]): void {
  for (const { lines, marks, ...fields } of chats) {
    const createdAt = at(lines[0]?.[0] ?? '9d 15:00')
    const conversation = createConversation(app, {
      companyId,
      kind: 'group',
      ownerId: fields.members[0],
      createdAt,
      ...fields,
    })
    let latest = createdAt
    for (const line of lines) {
      const draft = toDraft(app, companyId, line)
      // Shortly after midnight, "two hours ago" can lie before "yesterday evening".
      if (draft.createdAt && draft.createdAt > latest) latest = draft.createdAt
      appendMessage(app, conversation, { ...draft, createdAt: latest })
    }
    for (const userId of conversation.members.filter((id) => app.db.users.get(id))) {
      const { unread, ...own } = marks?.[userId] ?? {}
      const ofOthers = messagesOf(app, conversation).filter((message) => message.authorId !== userId)
      const readSequence = unread ? (ofOthers.at(-unread)?.sequence ?? 1) - 1 : lines.length
      app.db.marks.put({ ...marksOf(app, conversation, userId), readSequence, ...own })
    }
  }
}
