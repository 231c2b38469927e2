import { useRef, useState } from 'react'
import type { OversightConversation, OversightHistory, OversightPerson } from '@/core/api/company/oversight'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { usePagedResource } from '@/core/paged-resource'
import { Badge, IdentityBadge } from '@/ui/badge'
import { IconButton } from '@/ui/button'
import { Card } from '@/ui/card'
import { IconArrowLeft } from '@/ui/icons'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { LoadMore } from '@/ui/load-more'
import { Loaded } from '@/ui/loaded'
import { reveal } from '@/ui/reveal'
import { Segments } from '@/ui/segments'
import { EmptyState } from '@/ui/states'
import { conversationTitle } from './conversations'
import { LiveCalls } from './live-calls'
import { OversightMessageRow } from './message-row'
import { SearchForm } from './search-form'

const OVERSIGHT_MESSAGE_PAGE_SIZE = 80

interface ConversationPaneProps {
  /** As the list has it, until its own answer is there. */
  listed: OversightConversation
  persons: OversightPerson[]
  onBack?(): void
}

export function ConversationPane({ listed, persons, onBack }: ConversationPaneProps) {
  const t = useTranslate()
  const [view, setView] = useState<'messages' | 'calls'>('messages')
  const [q, setQ] = useState('')
  const history = usePagedResource<OversightHistory>(
    `oversight:${listed.id}:${q}`,
    (last) =>
      extendedApi.agentOversightMessages(listed.id, {
        limit: OVERSIGHT_MESSAGE_PAGE_SIZE,
        before: last?.messages[0]?.sequence,
        q,
      }),
    ({ hasMore }) => hasMore,
  )
  // The head outlasts a change of filter, which empties the history.
  const head = useRef({ conversation: listed, liveCallsCount: 0 })
  head.current = history.data?.at(-1) ?? head.current
  const { conversation, liveCallsCount } = head.current
  const { members, projectName, archivedAt } = conversation
  const title = conversationTitle(conversation)
  const personById = new Map([...persons, ...members].map((person) => [person.id, person]))
  useEscapeToClose(() => onBack?.(), onBack !== undefined)

  function rows(pages: OversightHistory[]) {
    const messages = pages.toReversed().flatMap((page) => page.messages)
    if (messages.length === 0) return <EmptyState>{t('adm.chat.noMessages')}</EmptyState>
    return messages.map((message) => <OversightMessageRow key={message.id} message={message} personById={personById} />)
  }

  return (
    // In a narrow window it lies below its list.
    <Card ref={reveal} className="kv-oversight-pane" aria-label={title}>
      <header className="kv-actions">
        {onBack && (
          <IconButton autoFocus label={t('adm.chat.back')} onClick={onBack}>
            <IconArrowLeft />
          </IconButton>
        )}
        <h2>{title}</h2>
        <Badge tone="gray">{t('adm.chat.readOnlyBadge')}</Badge>
        {projectName && <Badge tone="blue">{projectName}</Badge>}
        {archivedAt && <Badge tone="amber">{t('adm.chat.archived')}</Badge>}
        {liveCallsCount > 0 && (
          <Segments
            className="ml-auto"
            label={title}
            choices={[
              { key: 'messages', label: t('adm.chat.messagesTab') },
              { key: 'calls', label: t('adm.chat.calls', { n: liveCallsCount }) },
            ]}
            value={view}
            onChange={setView}
          />
        )}
      </header>
      <ul className="kv-oversight-members">
        {members.map((member) => (
          <li key={member.id}>
            {member.name}
            <IdentityBadge person={member} />
          </li>
        ))}
      </ul>
      <div className="kv-oversight-view" hidden={view !== 'messages'}>
        <SearchForm label={t('adm.chat.inChatSearchPlaceholder')} onSearch={setQ} />
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it */}
        <div key={q} className="kv-oversight-history" tabIndex={0}>
          <div>
            <LoadMore pages={history} label={t('adm.chat.loadOlder')} />
            <Loaded resource={history} rows={6}>
              {rows}
            </Loaded>
          </div>
        </div>
      </div>
      <LiveCalls conversationId={listed.id} shown={view === 'calls'} />
    </Card>
  )
}
