import { extendedApi } from '@/core/api/extended'
import type { WorkItem, WorkSession } from '@/core/api/work/work-items'
import { errorMessage } from '@/core/errors'
import { formatBytes } from '@/core/format/bytes'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openEmployee } from '@/core/navigation/openers'
import { canManageSessions, workItemSessionLine } from '@/core/rules/employees/sessions'
import { dotted } from '@/core/rules/lists'
import { useUserId } from '@/core/session/session'
import { useCompanyRole } from '@/core/stores/company-role'
import { useParticipants } from '@/core/stores/participants'
import { Avatar } from '@/ui/avatars/avatar'
import { Button } from '@/ui/button'
import { CardHead } from '@/ui/card'
import { FieldError } from '@/ui/forms/form-field'
import { askConfirmation } from '@/ui/layers/prompts'
import { useRequest } from '@/ui/use-request'

export function EmployeeFace({ id }: { id: string }) {
  const employee = useParticipants(({ byId }) => byId[id])
  return employee && <Avatar p={employee} size={26} />
}

export function WorkItemSessionsCard({
  sessions,
  ...props
}: {
  item: WorkItem
  sessions: WorkSession[]
  onChanged(): void
}) {
  const t = useTranslate()
  return (
    <section>
      <CardHead title={t('wi.sess.title')} />
      {sessions.map((session) => (
        <SessionRow key={session.agentId} session={session} {...props} />
      ))}
    </section>
  )
}

function SessionRow({ item, session, onChanged }: { item: WorkItem; session: WorkSession; onChanged(): void }) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const mayRelease = canManageSessions(useCompanyRole(), useUserId(), item.owner?.id)
  const line = workItemSessionLine(session)
  const { busy, error, run } = useRequest((failure) => t('emp.sess.releaseFailed', { reason: errorMessage(failure) }))
  const { agentId, state, diskBytes, reportedAt, releaseRequested } = session
  const isKept = state === 'retained' || state === 'dir'
  const meta = [
    isKept && formatBytes(diskBytes),
    reportedAt && t('sess.updated', { when: ago(new Date(reportedAt).toISOString()) }),
  ]

  async function release() {
    const message = t('emp.sess.releaseConfirm', { title: item.title })
    if (await askConfirmation({ message, confirmLabel: t('emp.sess.release'), destructive: true }))
      await run(() => extendedApi.releaseWorkDir(agentId, item.id).then(onChanged))
  }

  return (
    <>
      <div className="kv-row-flush flex items-center gap-1">
        <button type="button" className="kv-row min-w-0" onClick={() => openEmployee(agentId)}>
          <EmployeeFace id={agentId} />
          <span className="kv-row-main">
            {line && t(line.key, line.vars)}
            <span className="kv-row-meta">{dotted(...meta)}</span>
          </span>
        </button>
        {isKept && !releaseRequested && mayRelease && (
          <Button size="small" className="mr-2" busy={busy} onClick={release}>
            {t(busy ? 'emp.sess.releasing' : 'emp.sess.release')}
          </Button>
        )}
      </div>
      {isKept && releaseRequested && <p className="kv-hint">{t('emp.sess.releaseRequested')}</p>}
      {error && <FieldError>{error}</FieldError>}
    </>
  )
}
