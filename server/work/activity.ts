import type { ActivityItem, AiContribution } from '@/core/api/company/activity'
import { markdownExcerpt } from '@/core/format/excerpts'
import { sumOf } from '@/core/rules/lists'
import { personOf } from '../company/participants'
import type { DocumentRecord } from '../documents/records'
import type { RunRecord } from '../employees/records'
import { secondsOf } from '../employees/runs'
import type { Call } from '../http/route'
import type { ConversationRecord } from '../messaging/records'
import { messagesOf, toConversationRef, wordsOf } from '../messaging/views'
import { newestFirst } from '../time'
import { cardsInSight } from './boards'
import type { BoardRecord } from './records'

const MAX_ITEMS = 10

interface Sources {
  conversations: ConversationRecord[]
  documents: DocumentRecord[]
  boards: readonly BoardRecord[]
}

/** One line for each conversation, so that a lively one doesn't crowd out the rest. */
export function activityOf(call: Call, { conversations, documents, boards }: Sources): ActivityItem[] {
  const actor = (id: string) => personOf(call, call.company.id, id)
  const titled = (text: string) =>
    text.replace(/doc_\w+/g, (id) => documents.find((each) => each.id === id)?.title ?? id)

  const written = conversations.flatMap((conversation): ActivityItem[] => {
    const message = messagesOf(call, conversation).findLast(({ kind, body }) => kind === 'text' && body)
    if (!message) return []
    const { id, authorId, createdAt: at } = message
    const kind = call.db.employees.get(authorId) ? 'agent_message' : 'human_message'
    const where = toConversationRef(call, conversation, call.user.id)
    return [
      {
        id,
        kind,
        at,
        actor: actor(authorId),
        conversation: where,
        messageId: id,
        excerpt: markdownExcerpt(titled(wordsOf(call, message)), 160),
      },
    ]
  })

  const edited = documents.map(({ id, title, createdAt, updatedAt, updatedBy }): ActivityItem => {
    const kind = updatedAt > createdAt ? 'document_updated' : 'document_created'
    return { id, kind, at: updatedAt, actor: actor(updatedBy), document: { id, title } }
  })

  const commented = boards
    .flatMap((board) => cardsInSight(call, board))
    .flatMap(({ id, boardId, title, comments }) =>
      comments.map(
        (comment): ActivityItem => ({
          id: comment.id,
          kind: 'card_comment',
          at: comment.createdAt,
          actor: actor(comment.authorId),
          card: { id, boardId, title },
          excerpt: comment.body,
        }),
      ),
    )

  return newestFirst([...written, ...edited, ...commented], (item) => item.at).slice(0, MAX_ITEMS)
}

export const contributionOf = (runs: readonly RunRecord[]): AiContribution => ({
  activeHours: Math.round(sumOf(runs, secondsOf) / 360) / 10,
  completedRuns: runs.filter((run) => run.status === 'completed').length,
})
