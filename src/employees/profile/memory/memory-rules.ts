import type { MemoryHealth, MemoryItem } from '@/core/api/employees/memories'
import type { Translate } from '@/core/i18n'
import { usageDay } from '@/core/rules/billing/usage-totals'
import { fieldsOf, lookUp } from '@/core/rules/values'
import { wait } from '@/core/wait'

const COMPUTER_WAKING_CODE = 'computer_waking'
const WAKING_RETRY_ATTEMPTS = 24
const WAKING_RETRY_DELAY_MS = 5000

interface WakingOptions {
  sleep?(milliseconds: number): Promise<unknown>
  stopped?(): boolean
  onWaking?(count: number): void
}

/** A computer that is starting says for a moment that it is unavailable, so that counts too once it has begun to wake. */
export async function retryWhileComputerWakes<Answer>(
  request: () => Promise<Answer>,
  { sleep = wait, stopped, onWaking }: WakingOptions = {},
): Promise<Answer> {
  for (let retries = 0; ; retries++) {
    try {
      return await request()
    } catch (failure) {
      const { code } = fieldsOf(failure)
      const wakes = code === COMPUTER_WAKING_CODE || (code === 'computer_unavailable' && retries > 0)
      if (!wakes || retries >= WAKING_RETRY_ATTEMPTS || stopped?.()) throw failure
      onWaking?.(retries + 1)
      await sleep(WAKING_RETRY_DELAY_MS)
      if (stopped?.()) throw failure
    }
  }
}

export interface MemoryGroup {
  key: string
  label: string
  rank: number
  private?: MemoryItem['private']
  archived?: boolean
  items: MemoryItem[]
}

function privateMemoryLabel(
  t: Translate,
  { mine, ownerId, ownerName, ownerPresent }: NonNullable<MemoryItem['private']>,
): string {
  if (mine) return t('mem.private')
  if (!ownerId) return t('mem.privateUnknown')
  return t(ownerPresent ? 'mem.privateOf' : 'mem.privateOfLeft', { name: ownerName || ownerId })
}

function groupOf(t: Translate, { archived, private: chat, isIndex, source }: MemoryItem): Omit<MemoryGroup, 'items'> {
  if (archived) return { key: `a:${archived.batch}`, label: t('mem.archived', archived), rank: 5, archived: true }
  if (chat)
    return {
      key: `q:${chat.conversationId}`,
      label: privateMemoryLabel(t, chat),
      rank: chat.mine ? 2 : 3,
      private: chat,
    }
  if (isIndex) return { key: 'index', label: t('mem.index'), rank: 4 }
  if (source.projectId)
    return {
      key: `p:${source.projectId}`,
      label: t('mem.project', { name: source.projectName || source.projectId }),
      rank: 1,
    }
  return { key: 'global', label: t('mem.global'), rank: 0 }
}

export function groupMemories(t: Translate, items: readonly MemoryItem[], search: string): MemoryGroup[] {
  const query = search.trim().toLowerCase()
  const groups = new Map<string, MemoryGroup>()
  for (const item of items) {
    if (![item.body, item.source.conversationTitle].some((text) => text?.toLowerCase().includes(query))) continue
    const head = groupOf(t, item)
    const group = groups.get(head.key) ?? { ...head, items: [] }
    group.items.push(item)
    groups.set(head.key, group)
  }
  return [...groups.values()].sort((a, b) => a.rank - b.rank || (a.archived ? -1 : 1) * a.key.localeCompare(b.key))
}

export function memoriesAsMarkdown(t: Translate, agentName: string, groups: readonly MemoryGroup[]): string {
  const line = ({ pinned, body, source: { conversationTitle: title } }: MemoryItem) =>
    `- ${pinned ? '★ ' : ''}${body.replace(/\n+/g, ' ')}${title ? `（${t('mem.from', { title })}）` : ''}`
  const sections = groups
    .filter(({ archived }) => !archived)
    .flatMap(({ label, items }) => [`## ${label}`, '', ...items.map(line), ''])
  return [`# ${agentName} · ${t('mem.title')}`, '', ...sections].join('\n')
}

export const memoryProblems = (t: Translate, { orphans, indexOverLimit, huge, large, deadLinks }: MemoryHealth) =>
  [
    orphans > 0 && t('mem.health.orphans', { n: orphans }),
    indexOverLimit > 0 && t('mem.health.indexLong'),
    huge > 0 && t('mem.health.huge', { n: huge }),
    large > huge && t('mem.health.large', { n: large - huge }),
    deadLinks > 0 && t('mem.health.deadLinks', { n: deadLinks }),
  ].filter((line) => line !== false)

export function memoryTidyLine({ lastTidy }: MemoryHealth) {
  if (!lastTidy || Number.isNaN(Date.parse(lastTidy.at))) return null
  const outcomes = {
    restored: 'mem.health.tidyUndone',
    'restore-failed': lastTidy.backup === 'kept' ? 'mem.health.tidyStuckKept' : 'mem.health.tidyStuckLost',
    failed: 'mem.health.tidyFailed',
  } as const
  return { key: lookUp(outcomes, lastTidy.outcome) ?? 'mem.health.tidied', day: usageDay(lastTidy.at) } as const
}

const TIDY_WHY_KEYS = {
  'archive-invalid': 'mem.health.why.archiveInvalid',
  'archive-invalid-at-start': 'mem.health.why.archiveInvalid',
  'memory-not-a-directory': 'mem.health.why.notDir',
  'write-failed': 'mem.health.why.writeFailed',
  'verify-mismatch': 'mem.health.why.verifyMismatch',
} as const

export const memoryTidyWhyKey = (why: string) => lookUp(TIDY_WHY_KEYS, why) ?? 'mem.health.why.default'
