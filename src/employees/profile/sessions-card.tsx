import type { AgentSessionsReport, WorkDir } from '@/core/api/employees/employees'
import { extendedApi } from '@/core/api/extended'
import { errorMessage } from '@/core/errors'
import { formatBytes } from '@/core/format/bytes'
import { useRelativeTime } from '@/core/format/use-time'
import { type Translate, useTranslate } from '@/core/i18n'
import { openWorkItem } from '@/core/navigation/openers'
import { useResource } from '@/core/resource'
import {
  canManageSessions,
  exceedsLimit,
  queueOrderKey,
  sessionDirStateKey,
  sessionLaneKey,
  sessionReportMode,
  sessionTitle,
  singleSessionReasonKey,
  sortSessionDirs,
  sortSessionQueue,
  timestampToIso,
  workItemPriorityKey,
} from '@/core/rules/employees/sessions'
import { dotted } from '@/core/rules/lists'
import { useUserId } from '@/core/session/session'
import { useCompanyRole } from '@/core/stores/company-role'
import { usePoll } from '@/core/use-poll'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { IconColumns } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { askConfirmation } from '@/ui/layers/prompts'
import { Fact, Facts } from '@/ui/page/facts'
import { Skeleton } from '@/ui/states'
import { useNamedRequest } from '@/ui/use-request'
import { Caption, Failure, Hint, PlainRowText, Section } from '../parts'

const SESSIONS_POLL_MS = 15_000
const LANE_TONES = { running: 'blue', waiting_slot: 'amber', idle: 'gray' } as const

const sizeOf = (bytes: number | undefined) => formatBytes(bytes) ?? '?'

export function dirSize(t: Translate, { diskBytes, sizeTruncated }: WorkDir): string | null {
  const size = formatBytes(diskBytes)
  return size && sizeTruncated ? t('emp.sess.sizeAtLeast', { size }) : size
}

export function SessionsCard({ agentId }: { agentId: string }) {
  const t = useTranslate()
  const { data, error, reload } = useResource(`agent-sessions:${agentId}`, () => extendedApi.agentSessions(agentId), {
    refreshOn: ['board.changed'],
  })
  const mode = data && sessionReportMode(data)
  usePoll(mode === 'live' || mode === 'unreported', SESSIONS_POLL_MS, reload)
  if (error) return null
  const head = {
    className: 'kv-sessions',
    icon: <IconColumns />,
    title: t('emp.sess.title'),
    extra: (
      <Badge tone="gray" compact>
        {t('emp.sess.byPlatform')}
      </Badge>
    ),
  }
  if (!data)
    return (
      <Section {...head}>
        <Skeleton rows={2} height={59} />
      </Section>
    )
  const { policy, live } = data
  return (
    <Section {...head}>
      {policy && (
        <Facts>
          <Fact label={t('emp.sess.parallel')}>{t('emp.sess.parallelValue', { n: policy.maxParallelSessions })}</Fact>
          <Fact label={t('emp.sess.active')}>{t('emp.sess.activeValue', { n: policy.maxActiveWorkItems })}</Fact>
          <Fact label={t('emp.sess.order')}>{t(queueOrderKey(policy.priorityPolicy))}</Fact>
        </Facts>
      )}
      <Hint>
        {t(
          mode === 'single' ? singleSessionReasonKey(data) : mode === 'live' ? 'emp.sess.hint' : 'emp.sess.unreported',
        )}
      </Hint>
      {mode === 'live' && live && <LiveSessions agentId={agentId} live={live} onReleased={reload} />}
    </Section>
  )
}

function LiveSessions({
  agentId,
  live,
  onReleased,
}: {
  agentId: string
  live: NonNullable<AgentSessionsReport['live']>
  onReleased(): void
}) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const { socialBusy, lanes, queue, dirs, disk } = live
  const reportedAt = timestampToIso(live.reportedAt)
  return (
    <>
      <div className="kv-row kv-row-flush">
        <PlainRowText title={t('emp.sess.chat')} />
        <Badge tone={socialBusy ? 'amber' : 'gray'} compact>
          {t(socialBusy ? 'emp.sess.chatBusy' : 'emp.sess.chatIdle')}
        </Badge>
      </div>
      <Caption>{t('emp.sess.lanes')}</Caption>
      {lanes.length === 0 && <Hint>{t('emp.sess.noLanes')}</Hint>}
      {lanes.map((lane) => (
        <button
          key={lane.workItemId}
          type="button"
          className="kv-row kv-row-flush"
          onClick={() => openWorkItem(lane.workItemId)}
        >
          <PlainRowText
            title={sessionTitle(t, lane)}
            meta={
              exceedsLimit(lane.diskBytes, disk?.warnBytes) &&
              t('emp.sess.laneBig', { size: sizeOf(lane.diskBytes), warn: sizeOf(disk?.warnBytes) })
            }
          />
          <Badge tone={LANE_TONES[lane.state] ?? 'calm'} compact>
            {t(sessionLaneKey(lane.state))}
          </Badge>
        </button>
      ))}
      {queue.length > 0 && <Caption>{t('emp.sess.queue')}</Caption>}
      {sortSessionQueue(queue).map((entry) => {
        const priority = workItemPriorityKey(entry.priority)
        return (
          <button
            key={entry.workItemId}
            type="button"
            className="kv-row kv-row-flush"
            onClick={() => openWorkItem(entry.workItemId)}
          >
            <span className="kv-row-meta">{t('emp.sess.queuePos', { n: entry.position })}</span>
            <PlainRowText title={sessionTitle(t, entry)} />
            {priority && (
              <Badge tone="gray" compact>
                {t(priority)}
              </Badge>
            )}
          </button>
        )
      })}
      {dirs.length > 0 && (
        <WorkDirectoryList agentId={agentId} dirs={dirs} warnBytes={disk?.warnBytes} onReleased={onReleased} />
      )}
      {disk?.lowSpace && (
        <InfoNote tone="warn">
          {t('emp.sess.diskLow', { free: sizeOf(disk.freeBytes), min: sizeOf(disk.minFreeBytes) })}
        </InfoNote>
      )}
      {disk?.overLimit && <InfoNote tone="warn">{t('emp.sess.diskOver', { limit: sizeOf(disk.limitBytes) })}</InfoNote>}
      <Hint>
        {dotted(
          disk &&
            !disk.overLimit &&
            t('emp.sess.disk', {
              used: `${disk.truncated ? '≥ ' : ''}${sizeOf(disk.bytes)}`,
              limit: sizeOf(disk.limitBytes),
            }),
          reportedAt && t('sess.updated', { when: ago(reportedAt) }),
        )}
      </Hint>
    </>
  )
}

function WorkDirectoryList({
  agentId,
  dirs,
  warnBytes,
  onReleased,
}: {
  agentId: string
  dirs: WorkDir[]
  warnBytes?: number
  onReleased(): void
}) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const [role, userId] = [useCompanyRole(), useUserId()]
  const { busy, error, run } = useNamedRequest((failure) =>
    t('emp.sess.releaseFailed', { reason: errorMessage(failure) }),
  )

  async function release(dir: WorkDir) {
    const message = t('emp.sess.releaseConfirm', { title: sessionTitle(t, dir) })
    if (await askConfirmation({ message, destructive: true }))
      await run(dir.workItemId, () => extendedApi.releaseWorkDir(agentId, dir.workItemId).then(onReleased))
  }

  return (
    <>
      <Caption>{t('emp.sess.dirs')}</Caption>
      <Hint>{t('emp.sess.dirsHint')}</Hint>
      <Failure error={error} />
      {sortSessionDirs(dirs).map((dir) => {
        const used = timestampToIso(dir.lastUsedAt)
        return (
          <div key={dir.workItemId} className="kv-row kv-row-flush flex-wrap">
            <button type="button" className="kv-row-main basis-full" onClick={() => openWorkItem(dir.workItemId)}>
              <PlainRowText
                title={sessionTitle(t, dir)}
                meta={dotted(dirSize(t, dir), used && t('emp.sess.dirUsed', { when: ago(used) }))}
              />
            </button>
            <Badge tone={dir.state === 'retained' || exceedsLimit(dir.diskBytes, warnBytes) ? 'amber' : 'gray'} compact>
              {t(sessionDirStateKey(dir.state))}
            </Badge>
            {dir.releaseRequested && <span className="kv-hint">{t('emp.sess.releaseRequested')}</span>}
            {!dir.releaseRequested && canManageSessions(role, userId, dir.ownerId) && (
              <Button size="small" variant="ghost" disabled={busy !== null} onClick={() => release(dir)}>
                {t(busy === dir.workItemId ? 'emp.sess.releasing' : 'emp.sess.release')}
              </Button>
            )}
          </div>
        )
      })}
    </>
  )
}
