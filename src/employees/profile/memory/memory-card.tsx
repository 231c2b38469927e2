import { type ReactNode, useEffect, useRef, useState } from 'react'
import type { MemoryHealth } from '@/core/api/employees/memories'
import { extendedApi } from '@/core/api/extended'
import { saveBlob } from '@/core/device/links'
import { errorMessage } from '@/core/errors'
import { formatBytes } from '@/core/format/bytes'
import { formatDate } from '@/core/format/time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { Button, LinkButton } from '@/ui/button'
import { SearchField } from '@/ui/forms/search-field'
import { IconBook, IconDownload } from '@/ui/icons'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { useRequest } from '@/ui/use-request'
import { Caption, Failure, Hint, isOutOfSight, Section } from '../../parts'
import { MemoryRow } from './memory-row'
import {
  groupMemories,
  type MemoryGroup,
  memoriesAsMarkdown,
  memoryProblems,
  memoryTidyLine,
  memoryTidyWhyKey,
  retryWhileComputerWakes,
} from './memory-rules'

const SEARCH_FROM = 6

const downloadMarkdownFile = (name: string, text: string) =>
  saveBlob(new Blob([text], { type: 'text/markdown;charset=utf-8' }), name)

/** Memory may live on the computer, so it is read again after a move. */
function useMemories(agentId: string, computerId?: string | null) {
  const [waking, setWaking] = useState(false)
  const generation = useRef(0)
  useEffect(() => () => void generation.current++, [])
  const list = useResource(
    `memories:${agentId}`,
    () => {
      const mine = ++generation.current
      const stopped = () => mine !== generation.current
      return retryWhileComputerWakes(() => extendedApi.memories(agentId), {
        stopped,
        onWaking: () => setWaking(true),
      }).finally(() => stopped() || setWaking(false))
    },
    { revision: computerId ?? '' },
  )
  return { ...list, waking }
}

export function MemoryCard({
  agentId,
  agentName,
  computerId,
  canClearAttention,
}: {
  agentId: string
  agentName: string
  computerId?: string | null
  canClearAttention: boolean
}) {
  const t = useTranslate()
  const memories = useMemories(agentId, computerId)
  const [search, setSearch] = useState('')
  const { data, error, waking, reload } = memories
  if (isOutOfSight(memories)) return null
  const head = { icon: <IconBook />, title: t('mem.title'), className: 'kv-memories' }
  if (!data)
    return (
      <Section {...head}>
        {waking ? (
          <Hint role="status">{t('mem.waking')}</Hint>
        ) : error ? (
          <LoadFailed error={error} onRetry={reload} />
        ) : (
          <Skeleton />
        )}
      </Section>
    )

  const { items, health, location, hidden } = data
  const n = items.filter(({ archived }) => !archived).length
  const searchable = items.length >= SEARCH_FROM
  const groups = groupMemories(t, items, searchable ? search : '')
  const exportAll = () => downloadMarkdownFile(`${agentName}-memory.md`, memoriesAsMarkdown(t, agentName, groups))
  return (
    <Section
      {...head}
      count={t('mem.count', { n })}
      extra={
        n > 0 && (
          <Button size="small" icon={<IconDownload />} onClick={exportAll}>
            {t('mem.export')}
          </Button>
        )
      }
    >
      {health && (
        <MemoryHealthPanel agentId={agentId} health={health} canClearAttention={canClearAttention} onCleared={reload} />
      )}
      <Hint>{location === 'computer' ? t('mem.fromComputer', { name: data.computerName ?? '' }) : t('mem.intro')}</Hint>
      {searchable && <SearchField label={t('mem.search')} value={search} onValueChange={setSearch} />}
      {items.length === 0 && <EmptyState>{t('mem.empty')}</EmptyState>}
      {groups.map((group) => (
        <Group key={group.key} agentId={agentId} group={group}>
          {group.items.map((memory) => (
            <MemoryRow
              key={memory.path}
              agentId={agentId}
              memory={memory}
              pinnable={location === 'server'}
              onChanged={reload}
            />
          ))}
        </Group>
      ))}
      {hidden > 0 && <Hint>{hidden === 1 ? t('mem.hiddenOne') : t('mem.hidden', { n: hidden })}</Hint>}
      {data.truncated && <Hint>{t('mem.truncated')}</Hint>}
    </Section>
  )
}

function Group({ agentId, group, children }: { agentId: string; group: MemoryGroup; children: ReactNode }) {
  const t = useTranslate()
  const [open, setOpen] = useState(!group.archived)
  return (
    <div>
      <Caption>{group.label}</Caption>
      {group.private && <Hint>{t(group.private.mine ? 'mem.privateMine' : 'mem.privateOthers')}</Hint>}
      {group.private?.mine && <MemoryViewsList agentId={agentId} />}
      {group.archived && (
        <Hint>
          {t('mem.archivedNote')}{' '}
          {!open && (
            <LinkButton onClick={() => setOpen(true)}>{t('mem.archivedShow', { n: group.items.length })}</LinkButton>
          )}
        </Hint>
      )}
      {open && children}
    </div>
  )
}

function MemoryViewsList({ agentId }: { agentId: string }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const { data } = useResource(`memory-views:${agentId}`, () => extendedApi.memoryViews(agentId))
  const [open, setOpen] = useState(false)
  if (!data?.items.length) return null
  return (
    <div className="kv-hint">
      {t('mem.views', { n: data.items.filter(({ action }) => action === 'viewed').length })}{' '}
      <LinkButton aria-expanded={open} onClick={() => setOpen(!open)}>
        {t(open ? 'mem.viewsHide' : 'mem.viewsShow')}
      </LinkButton>
      {open && (
        <ul className="kv-staff-points">
          {data.items.map(({ action, viewerId, viewerName, at }) => (
            <li key={`${at}:${action}:${viewerId}`}>
              {t(`mem.view.${action}`, { name: viewerName ?? viewerId })} · {formatDate(at, locale)}
            </li>
          ))}
          {data.truncated && <li>{t('mem.viewsTruncated')}</li>}
        </ul>
      )}
    </div>
  )
}

function MemoryHealthPanel({
  agentId,
  health,
  canClearAttention,
  onCleared,
}: {
  agentId: string
  health: MemoryHealth
  canClearAttention: boolean
  onCleared(): void
}) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const { busy, error, run } = useRequest((failure) => t('mem.failed', { error: errorMessage(failure) }))
  const attention = canClearAttention && health.needsAttention
  const tidy = !attention && memoryTidyLine(health)
  return (
    <div role="status">
      <Hint>
        {t('mem.health.stats', {
          files: health.files,
          size: formatBytes(health.bytes) ?? '0 B',
          listed: health.listed,
        })}
      </Hint>
      {attention && (
        <div className="kv-note kv-note-warn">
          <p>
            {t(attention.backup === 'kept' ? 'mem.health.attentionKept' : 'mem.health.attentionLost', {
              day: formatDate(attention.at, locale),
              why: t(memoryTidyWhyKey(attention.why)),
            })}
          </p>
          <div className="kv-actions">
            <Button
              size="small"
              busy={busy}
              onClick={() => run(() => extendedApi.clearMemoryAttention(agentId).then(onCleared))}
            >
              {t(busy ? 'mem.health.clearingAttention' : 'mem.health.clearAttention')}
            </Button>
            <Failure error={error} />
          </div>
        </div>
      )}
      {tidy && (
        <p className={tidy.key === 'mem.health.tidied' ? 'kv-hint' : undefined}>{t(tidy.key, { day: tidy.day })}</p>
      )}
      {memoryProblems(t, health).map((line) => (
        <p key={line}>{line}</p>
      ))}
      {!health.complete && <Hint>{t('mem.health.partial')}</Hint>}
    </div>
  )
}
