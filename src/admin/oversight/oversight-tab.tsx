import { useRef, useState } from 'react'
import type { OversightConversation, OversightList, OversightPerson } from '@/core/api/company/oversight'
import { extendedApi } from '@/core/api/extended'
import { useReferenceNames } from '@/core/chat/reference-names'
import { formatRelativeTime } from '@/core/format/relative-time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { usePagedResource } from '@/core/paged-resource'
import { AvatarFace } from '@/ui/avatars/avatar-face'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { Select } from '@/ui/forms/select'
import { IconChatDots, IconRefresh } from '@/ui/icons'
import { LoadMore } from '@/ui/load-more'
import { Loaded } from '@/ui/loaded'
import { Toolbar } from '@/ui/page/page-head'
import { Segments } from '@/ui/segments'
import { EmptyState } from '@/ui/states'
import { ConversationPane } from './conversation-pane'
import { conversationTitle, oversightKindTone, oversightPreviewText } from './conversations'
import { SearchForm } from './search-form'
import './oversight.css'

const OVERSIGHT_PAGE_SIZE = 40

const OversightKindFilters = [
  { key: 'all', label: 'adm.chat.filter.all' },
  { key: 'direct', label: 'adm.chat.filter.direct' },
  { key: 'group', label: 'adm.chat.filter.group' },
  { key: 'agent_only', label: 'adm.chat.filter.agentOnly' },
] as const

interface Filters {
  agentId: string
  personId: string
  kind: (typeof OversightKindFilters)[number]['key']
  q: string
}

/** Every conversation with a digital employee in it, to read only. The server logs each reading. */
export function ConversationOversightTab({ mobile }: { mobile: boolean }) {
  const t = useTranslate()
  const [filters, setFilters] = useState<Filters>({ agentId: '', personId: '', kind: 'all', q: '' })
  const [selected, setSelected] = useState<OversightConversation | null>(null)
  const [openings, setOpenings] = useState(0)
  const list = usePagedResource<OversightList>(
    `oversight:${JSON.stringify(filters)}`,
    (last) =>
      extendedApi.agentOversightConversations({ ...filters, limit: OVERSIGHT_PAGE_SIZE, before: last?.nextBefore }),
    ({ nextBefore }) => nextBefore,
  )
  // The choices outlast a change of filter, which empties the list.
  const known = useRef<Pick<OversightList, 'agents' | 'people'>>({ agents: [], people: [] })
  known.current = list.data?.[0] ?? known.current
  const { agents, people } = known.current
  const isListHidden = mobile && selected !== null

  /** Also one that is open already, which is then read anew. */
  function open(conversation: OversightConversation) {
    setSelected(conversation)
    setOpenings(openings + 1)
  }

  const choice = (field: 'agentId' | 'personId', everyone: string, persons: OversightPerson[]) => (
    <Select
      className="kv-oversight-choice"
      ariaLabel={everyone}
      options={[
        { value: '', label: everyone },
        ...persons.map(({ id, name, departed }) => ({
          value: id,
          label: departed ? name + t('adm.chat.departedSuffix') : name,
        })),
      ]}
      value={filters[field]}
      onValueChange={(id) => setFilters({ ...filters, [field]: id })}
    />
  )

  function rows(pages: OversightList[]) {
    const conversations = pages.flatMap((page) => page.conversations)
    if (conversations.length === 0) return <EmptyState icon={<IconChatDots />}>{t('adm.chat.empty')}</EmptyState>
    return conversations.map((conversation) => (
      <OversightConversationRow
        key={conversation.id}
        conversation={conversation}
        isSelected={conversation.id === selected?.id}
        onSelect={() => open(conversation)}
      />
    ))
  }

  return (
    <>
      <Card className="kv-admin-stack" hidden={isListHidden}>
        <CardHead
          title={t('adm.chat.title')}
          extra={
            <Button size="small" icon={<IconRefresh />} busy={list.loading} onClick={list.reload}>
              {t('adm.chat.refresh')}
            </Button>
          }
        />
        <p className="kv-hint">{t('adm.chat.subtitle')}</p>
        <Toolbar>
          {choice('agentId', t('adm.chat.filter.allAgents'), agents)}
          {choice('personId', t('adm.chat.filter.allPeople'), people)}
          <Segments
            label={t('adm.chat.title')}
            choices={OversightKindFilters.map(({ key, label }) => ({ key, label: t(label) }))}
            value={filters.kind}
            onChange={(kind) => setFilters({ ...filters, kind })}
          />
          <SearchForm label={t('adm.chat.searchPlaceholder')} onSearch={(q) => setFilters({ ...filters, q })} />
        </Toolbar>
      </Card>
      <div className="kv-oversight" data-mobile={mobile || undefined}>
        <Card pad={false} className="kv-oversight-list" aria-label={t('adm.chat.title')} hidden={isListHidden}>
          <Loaded resource={list} rows={6}>
            {rows}
          </Loaded>
          <LoadMore pages={list} label={t('adm.chat.loadMore')} />
        </Card>
        {selected && (
          <ConversationPane
            key={openings}
            listed={selected}
            persons={[...agents, ...people]}
            onBack={mobile ? () => setSelected(null) : undefined}
          />
        )}
        {!selected && !mobile && (
          <Card className="grid place-content-center">
            <EmptyState icon={<IconChatDots />}>{t('adm.chat.selectPrompt')}</EmptyState>
          </Card>
        )}
      </div>
    </>
  )
}

interface OversightConversationRowProps {
  conversation: OversightConversation
  isSelected: boolean
  onSelect(): void
}

function OversightConversationRow({ conversation, isSelected, onSelect }: OversightConversationRowProps) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const { members, updatedAt, projectName, archivedAt, messageCount } = conversation
  const face = members.find(({ kind }) => kind === 'human') ?? members[0]
  const { tone, label } = oversightKindTone(conversation)
  const preview = useReferenceNames(oversightPreviewText(conversation, t))
  return (
    <button type="button" className="kv-row" aria-current={isSelected} onClick={onSelect}>
      {face && <AvatarFace p={face} size={34} aria-hidden />}
      <span className="kv-row-main">
        <span className="kv-entry-title">
          <b className="kv-row-title kv-cut">{conversationTitle(conversation)}</b>
          {updatedAt && <time className="kv-row-meta">{formatRelativeTime(updatedAt, Date.now(), t, locale)}</time>}
        </span>
        <span className="kv-cut kv-secondary">{preview}</span>
        <span className="kv-badges">
          <Badge tone={tone} compact>
            {t(label)}
          </Badge>
          {projectName && (
            <Badge tone="gray" compact>
              {projectName}
            </Badge>
          )}
          {archivedAt && (
            <Badge tone="gray" compact>
              {t('adm.chat.archived')}
            </Badge>
          )}
          <span className="kv-row-meta">{t('adm.chat.messagesCount', { n: messageCount })}</span>
        </span>
      </span>
    </button>
  )
}
