import type { ReactNode } from 'react'
import type { SearchResults } from '@/core/api/chat/search'
import { useReferenceNames } from '@/core/chat/reference-names'
import { markdownExcerpt } from '@/core/format/excerpts'
import type { ProductKey } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { openConversation, openDirectChat } from '@/core/navigation/openers'
import type { UsableAgentFilter } from '@/core/rules/employees/usable-agents'
import { dotted } from '@/core/rules/lists'
import { Avatar } from '@/ui/avatars/avatar'
import { IconChatDots } from '@/ui/icons'

const ROWS_PER_GROUP = 6
const SNIPPET_LENGTH = 120

export interface SearchHit {
  id: string
  content: ReactNode
  open(): void
}

interface HitGroup {
  label: ProductKey
  hits: SearchHit[]
}

const named = (picture: ReactNode, name: string, detail?: string | null) => (
  <>
    <span className="kv-hit-picture">{picture}</span>
    <span className="kv-cut">{name}</span>
    {detail && <small className="kv-cut">{detail}</small>}
  </>
)

function Snippet({ text }: { text: string }) {
  return <span className="kv-cut">{markdownExcerpt(useReferenceNames(text), SNIPPET_LENGTH)}</span>
}

/** What the header's search shows of an answer: people, then chats, then messages. */
export function hitGroupsOf(
  { participants, rooms, groups, messages }: SearchResults,
  isUsable: UsableAgentFilter,
): HitGroup[] {
  const people = participants.filter(isUsable).map((person) => ({
    id: person.id,
    content: named(<Avatar p={person} size={26} showStatus={false} />, person.name, person.role),
    open: () =>
      person.kind === 'agent'
        ? useKovraNav.getState().go({ name: 'employee', agentId: person.id })
        : openDirectChat(person.id),
  }))
  const chats = [...rooms, ...groups].map(({ id, title, projectName }) => ({
    id,
    content: named(<IconChatDots />, title, projectName),
    open: () => openConversation(id),
  }))
  const said = messages.map(({ id, conversationId, conversationTitle, authorName, snippet }) => ({
    id,
    content: (
      <span className="kv-hit-message">
        <small className="kv-cut">{dotted(conversationTitle, authorName)}</small>
        <Snippet text={snippet} />
      </span>
    ),
    open: () => openConversation(conversationId, id),
  }))

  const all: HitGroup[] = [
    { label: 'header.searchPeople', hits: people },
    { label: 'header.searchChats', hits: chats },
    { label: 'header.searchMessages', hits: said },
  ]
  return all.flatMap(({ label, hits }) => (hits.length ? { label, hits: hits.slice(0, ROWS_PER_GROUP) } : []))
}
