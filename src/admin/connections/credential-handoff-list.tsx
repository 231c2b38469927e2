import { useState } from 'react'
import type { Named } from '@/core/api/common'
import { extendedApi } from '@/core/api/extended'
import type { HandoffRequest } from '@/core/api/inbox/credential-handoffs'
import { errorMessage } from '@/core/errors'
import { useTranslate } from '@/core/i18n'
import { errorCode } from '@/core/transport/api-error'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { IconUserPlus } from '@/ui/icons'
import { useFocusAfter } from '@/ui/layers/focus'
import { askConfirmation } from '@/ui/layers/prompts'
import { NoticeLine, useNotice } from '../notice'
import { NameSelect } from './name-select'

export interface Handoffs {
  requests: HandoffRequest[]
  assignees: Named[]
  reload(): void
}

interface CredentialHandoffListProps {
  connectionId: string
  /** `null` for the shared credential. */
  agentId: string | null
  hasCredential: boolean
  handoffs: Handoffs
}

const progressKey = ({ status, replaces }: HandoffRequest) =>
  `handoff.row.${status === 'in_progress' ? 'opened' : 'waiting'}${replaces ? 'Replace' : ''}` as const

/** Asks a colleague to enter one credential, and follows that request. */
export function CredentialHandoffList({ connectionId, agentId, hasCredential, handoffs }: CredentialHandoffListProps) {
  const t = useTranslate()
  const [choosing, setChoosing] = useState(false)
  const [chosenId, setChosenId] = useState('')
  const opener = useFocusAfter(choosing)
  const notice = useNotice((failure) =>
    errorCode(failure) === 'assignee_not_member' ? t('handoff.err.notMember') : errorMessage(failure),
  )
  const { busy } = notice
  const request = handoffs.requests.find(
    (each) => each.connectionId === connectionId && (each.agent?.id ?? null) === agentId,
  )
  const choices = handoffs.assignees.filter(({ id }) => id !== request?.assignee.id)
  const chosen = choices.find(({ id }) => id === chosenId)
  const asksToReplace = !request && hasCredential

  function showChooser(shown: boolean) {
    setChoosing(shown)
    setChosenId('')
  }

  function toggleChooser() {
    notice.clear()
    showChooser(!choosing)
  }

  async function change(action: () => Promise<unknown>, successText: string) {
    if (await notice.run(action, successText)) showChooser(false)
    handoffs.reload()
  }

  const send = ({ id: assigneeId, name }: Named) =>
    change(
      () =>
        request
          ? extendedApi.reassignHandoff(request.id, assigneeId)
          : extendedApi.createHandoff({ connectionId, agentId, assigneeId }),
      t('handoff.sent', { name: name || assigneeId }),
    )

  async function withdraw({ id }: HandoffRequest) {
    const question = { message: t('handoff.withdrawConfirm'), confirmLabel: t('handoff.withdraw'), destructive: true }
    if (await askConfirmation(question)) await change(() => extendedApi.withdrawHandoff(id), t('handoff.withdrawn'))
  }

  return (
    <>
      {request && (
        <div className="kv-actions">
          <Badge tone="blue" dot>
            {t(progressKey(request), { name: request.assignee.name || request.assignee.id })}
          </Badge>
          {request.resultSummary && <span className="kv-hint">{request.resultSummary}</span>}
          <Button
            ref={opener}
            size="small"
            variant="ghost"
            aria-expanded={choosing}
            disabled={busy}
            onClick={toggleChooser}
          >
            {t('handoff.reassign')}
          </Button>
          <Button size="small" variant="ghost" disabled={busy} onClick={() => withdraw(request)}>
            {t('handoff.withdraw')}
          </Button>
        </div>
      )}
      {!request && !choosing && (
        <div className="kv-actions">
          <Button
            ref={opener}
            size="small"
            variant="ghost"
            icon={<IconUserPlus />}
            disabled={busy || choices.length === 0}
            onClick={toggleChooser}
          >
            {t(hasCredential ? 'handoff.askReplace' : 'handoff.ask')}
          </Button>
          {choices.length === 0 && <span className="kv-hint">{t('handoff.noAssignees')}</span>}
        </div>
      )}
      {choosing && (
        <div className="kv-note kv-admin-stack">
          {asksToReplace && <span>{t('handoff.replaceNote')}</span>}
          <div className="kv-actions">
            <NameSelect label={t('handoff.pick')} choices={choices} chosen={chosen} onChoose={setChosenId} />
            <Button
              size="small"
              variant="primary"
              busy={busy}
              disabled={!chosen}
              onClick={() => chosen && send(chosen)}
            >
              {t(asksToReplace ? 'handoff.sendReplace' : 'handoff.send')}
            </Button>
            <Button size="small" onClick={() => showChooser(false)}>
              {t('conn.cancel')}
            </Button>
          </div>
          <span>{t('handoff.sendHint')}</span>
        </div>
      )}
      <NoticeLine notice={notice} />
    </>
  )
}
