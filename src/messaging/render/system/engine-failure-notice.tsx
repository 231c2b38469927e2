import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import { errorMessage } from '@/core/errors'
import { useTranslate, useTranslateOr } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { type EngineFailure, minutesLeft, runFailureActions } from '@/core/rules/chat/notices'
import { isCompanyManager } from '@/core/rules/company/roles'
import { useCompanyRole } from '@/core/stores/company-role'
import { useParticipants } from '@/core/stores/participants'
import { usePoll } from '@/core/use-poll'
import { Button } from '@/ui/button'
import { askConfirmation } from '@/ui/layers/prompts'
import { useRequest } from '@/ui/use-request'

const PAUSE_TICK_MS = 30_000

interface EngineFailureNoticeProps {
  failure: EngineFailure
  agentId: string
  postedAt: string | null
}

export function EngineFailureNotice({
  failure: { failureKind, hint, pauseMs },
  agentId,
  postedAt,
}: EngineFailureNoticeProps) {
  const t = useTranslate()
  const translateOr = useTranslateOr()
  const name = useParticipants(({ byId }) => byId[agentId]?.name) ?? t('engineFailure.someone')
  const actions = runFailureActions(failureKind, isCompanyManager(useCompanyRole()))
  const minutes = useMinutesLeft(postedAt, pauseMs)
  const reason = translateOr(failureKind && `runFailureKind.${failureKind}`, '')

  return (
    <div className="kv-note kv-note-warn kv-notice">
      <b>
        {t('engineFailure.title', { name })}
        {reason && ` · ${reason}`}
      </b>
      {hint && <p>{hint}</p>}
      {minutes && <p className="kv-notice-aside">{t('engineFailure.paused', { n: minutes })}</p>}
      {actions.includes('contactAdmin') && <p className="kv-notice-aside">{t('engineFailure.contactAdmin')}</p>}
      {actions.includes('usage') && (
        <div className="kv-actions">
          <Button size="small" onClick={() => useKovraNav.getState().go({ name: 'admin', tab: 'usage' })}>
            {t('engineFailure.viewUsage')}
          </Button>
        </div>
      )}
      {actions.includes('newSession') && agentId && <NewSession agentId={agentId} name={name} />}
    </div>
  )
}

/** Counts down, and stops its timer with the pause. */
function useMinutesLeft(start: string | null, pauseMs?: number) {
  const [now, setNow] = useState(Date.now)
  const minutes = minutesLeft(start, pauseMs, now)
  usePoll(minutes !== null, PAUSE_TICK_MS, () => setNow(Date.now()), { whileHidden: true })
  return minutes
}

function NewSession({ agentId, name }: { agentId: string; name: string }) {
  const t = useTranslate()
  const action = useRequest((failure) => t('engineFailure.actionFailed', { error: errorMessage(failure) }))
  const [done, setDone] = useState(false)
  const result = action.error ?? (done && t('adm.newSessionDone', { name }))

  async function start() {
    setDone(false)
    action.setError(null)
    const question = { title: t('adm.newSessionTitle', { name }), message: t('adm.newSessionBody') }
    if (!(await askConfirmation({ ...question, confirmLabel: t('adm.newSession') }))) return
    await action.run(() => extendedApi.newEmployeeSession(agentId).then(() => setDone(true)))
  }

  return (
    <>
      <div className="kv-actions">
        <Button size="small" variant="danger" busy={action.busy} onClick={start}>
          {t('adm.newSession')}
        </Button>
      </div>
      {result && (
        <p className="kv-notice-aside" role="status">
          {result}
        </p>
      )}
    </>
  )
}
