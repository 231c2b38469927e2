import { useEffect, useState } from 'react'
import { api } from '@/core/api'
import { extendedApi } from '@/core/api/extended'
import type { WorkMethodProposal } from '@/core/api/knowledge/work-methods'
import { useDateTimeFormatter } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openConversation } from '@/core/navigation/openers'
import { useResource } from '@/core/resource'
import { workMethodChangeLabel, workMethodNoticeSummary } from '@/core/rules/knowledge/work-methods'
import { useSession } from '@/core/session/session'
import { useIsManager } from '@/core/stores/company-role'
import { useConversation } from '@/core/stores/conversations'
import { onEvent } from '@/core/transport/events'
import { Badge } from '@/ui/badge'
import { Button, IconButton, LinkButton } from '@/ui/button'
import { Select } from '@/ui/forms/select'
import { IconBulb, IconClose } from '@/ui/icons'
import { ignoreLatePresses } from '@/ui/layers/stray-presses'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { Caption, Failure, Hint, isOutOfSight, Section } from '../../parts'
import { useWorkMethodAction } from './work-method-action'
import { WorkMethodRow } from './work-method-row'

/** At once, since a colleague's change would otherwise be undone by the next press here. */
function useLearningUpdates(agentId: string, reload: () => Promise<void>) {
  useEffect(
    () => onEvent('learned_skill.updated', (event) => void (event.agentId === agentId && reload())),
    [agentId, reload],
  )
}

export function WorkMethodsCard({ agentId, selfServe }: { agentId: string; selfServe: boolean }) {
  const t = useTranslate()
  const formatTime = useDateTimeFormatter()
  const manager = useIsManager()
  const list = useResource(`work-methods:${agentId}`, () => extendedApi.workMethods(agentId))
  const { data, error, reload } = list
  useLearningUpdates(agentId, reload)
  const head = { icon: <IconBulb />, title: t('wm.page.title') }
  if (isOutOfSight(list)) return null
  if (!data) return <Section {...head}>{error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton />}</Section>

  const { workMethods, candidates, canManage } = data
  const n = workMethods.length
  if (n + candidates.length === 0 && !selfServe) return null
  const notice = workMethodNoticeSummary(t, formatTime, data.notices)
  return (
    <Section {...head} count={n > 0 && t('wm.page.count', { n })}>
      <Hint>{t('wm.page.intro')}</Hint>
      {notice && <Hint role="status">{notice}</Hint>}
      <div ref={ignoreLatePresses} className="kv-staff-stack">
        {candidates.length > 0 && <Caption>{t('wm.page.candidates')}</Caption>}
        {candidates.map((proposal) => (
          <WorkMethodCandidateRow key={proposal.id} proposal={proposal} canManage={canManage} onChanged={reload} />
        ))}
        {n === 0 ? <EmptyState>{t('wm.page.empty')}</EmptyState> : canManage && <Hint>{t('wm.page.sessionHint')}</Hint>}
        {workMethods.map((method) => (
          <WorkMethodRow
            key={method.skillName}
            agentId={agentId}
            method={method}
            canManage={canManage}
            onChanged={reload}
          />
        ))}
      </div>
      {manager && <WorkMethodTrainers agentId={agentId} />}
    </Section>
  )
}

function WorkMethodCandidateRow({
  proposal,
  canManage,
  onChanged,
}: {
  proposal: WorkMethodProposal
  canManage: boolean
  onChanged(): void
}) {
  const t = useTranslate()
  const formatTime = useDateTimeFormatter()
  const { id, title, status, expiresAt, conversationId, anchorMessageId } = proposal
  const chat = useConversation(conversationId)
  const { busy, error, act } = useWorkMethodAction(onChanged)
  return (
    <div className="kv-note kv-note-warn">
      <p className="kv-staff-line">
        <span>
          <b>《{title}》</b>· {workMethodChangeLabel(t, proposal)}
        </span>
        {status === 'waiting_consent' && (
          <Badge tone="amber" compact>
            {t('wm.page.waitingConsent')}
          </Badge>
        )}
      </p>
      <div className="kv-staff-line kv-secondary">
        {expiresAt && t('wm.card.expires', { when: formatTime(expiresAt) })}
        {chat && (
          <LinkButton onClick={() => openConversation(conversationId, anchorMessageId)}>
            {t('wm.page.openChat')}
          </LinkButton>
        )}
      </div>
      {canManage && status === 'pending' && (
        <div className="kv-actions">
          <Button
            size="small"
            variant="primary"
            disabled={busy}
            onClick={() => act(() => extendedApi.confirmWorkMethod(id))}
          >
            {t('wm.card.confirm')}
          </Button>
          <Button size="small" disabled={busy} onClick={() => act(() => extendedApi.dismissWorkMethod(id))}>
            {t('wm.card.dismiss')}
          </Button>
          <span className="kv-secondary">{t('wm.card.dismissHint')}</span>
        </div>
      )}
      <Failure error={error} />
    </div>
  )
}

function WorkMethodTrainers({ agentId }: { agentId: string }) {
  const t = useTranslate()
  const companyId = useSession(({ activeCompanyId }) => activeCompanyId)
  const { data, reload } = useResource(`trainers:${agentId}`, () => extendedApi.trainers(agentId))
  const members = useResource(companyId && `members:${companyId}`, () => api.listWorkspaceMembers(companyId ?? '')).data
  const [pickedId, setPickedId] = useState('')
  const { busy, error, act } = useWorkMethodAction(reload)
  useLearningUpdates(agentId, reload)
  if (!data) return null

  const ids = data.trainers.map(({ userId }) => userId)
  const others = (members ?? [])
    .filter(({ id }) => !ids.includes(id))
    .map(({ id, name, email }) => ({ value: id, label: email ? `${name}（${email}）` : name }))
  const save = (userIds: string[]) => act(() => extendedApi.setTrainers(agentId, userIds).then(() => setPickedId('')))
  return (
    <div className="kv-method kv-staff-stack">
      <h3>{t('wm.trainers.title')}</h3>
      <Hint>
        {t('wm.trainers.hint')} {t('wm.trainers.delegated')}
      </Hint>
      <div ref={ignoreLatePresses} className="kv-grant">
        {ids.length === 0 && <Hint>{t('wm.trainers.none')}</Hint>}
        {data.trainers.map(({ userId, name = userId, member }) => (
          <span key={userId} className="kv-trainer">
            {name}
            {!member && `（${t('wm.trainers.left')}）`}
            <IconButton
              label={`${t('wm.trainers.remove')} ${name}`}
              disabled={busy}
              onClick={() => save(ids.filter((id) => id !== userId))}
            >
              <IconClose />
            </IconButton>
          </span>
        ))}
        {others.length > 0 && (
          <>
            <Select
              ariaLabel={t('wm.trainers.pick')}
              inputSize="sm"
              value={pickedId}
              options={[{ value: '', label: t('wm.trainers.pick') }, ...others]}
              disabled={busy}
              onValueChange={setPickedId}
            />
            <Button size="small" busy={busy} disabled={!pickedId} onClick={() => save([...ids, pickedId])}>
              {t('wm.trainers.add')}
            </Button>
          </>
        )}
      </div>
      <Failure error={error} />
    </div>
  )
}
