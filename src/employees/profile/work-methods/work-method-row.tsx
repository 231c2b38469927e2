import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { WorkMethod } from '@/core/api/knowledge/work-methods'
import { useDateTimeFormatter, useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openConversation } from '@/core/navigation/openers'
import { useResource } from '@/core/resource'
import { stripFrontMatter } from '@/core/rules/knowledge/front-matter'
import { workMethodChangeLabel } from '@/core/rules/knowledge/work-methods'
import { dotted } from '@/core/rules/lists'
import { useConversation } from '@/core/stores/conversations'
import { Badge } from '@/ui/badge'
import { Button, LinkButton } from '@/ui/button'
import { askConfirmation } from '@/ui/layers/prompts'
import { Caption, Failure, Hint, ScrollWell } from '../../parts'
import { useWorkMethodAction, useWorkMethodErrorText } from './work-method-action'

export function WorkMethodRow({
  agentId,
  method,
  canManage,
  onChanged,
}: {
  agentId: string
  method: WorkMethod
  canManage: boolean
  onChanged(): void
}) {
  const t = useTranslate()
  const [formatTime, ago] = [useDateTimeFormatter(), useRelativeTime()]
  const { skillName, title, version, state, confirmedAt, confirmedBy, readCount, lastReadAt, conversationId } = method
  const [open, setOpen] = useState(false)
  const history = useResource(
    open ? `versions:${agentId}:${skillName}` : null,
    () => extendedApi.workMethodVersions(agentId, skillName),
    { revision: `${version}:${state}` },
  )
  const errorText = useWorkMethodErrorText()
  const chat = useConversation(conversationId)
  const { busy, error, act } = useWorkMethodAction(onChanged)
  const stopped = state === 'stopped'
  const current = stopped ? undefined : history.data?.versions.find((each) => each.version === version)

  async function confirmThen(message: string, request: () => Promise<unknown>) {
    if (!busy && (await askConfirmation({ message }))) await act(request)
  }

  const toggle = stopped ? 'restore' : 'disable'
  const when = confirmedAt && formatTime(confirmedAt)
  const reads =
    readCount === 0
      ? t('wm.page.neverRead')
      : dotted(t('wm.page.reads', { n: readCount }), lastReadAt && t('wm.page.lastRead', { when: ago(lastReadAt) }))
  return (
    <article className="kv-method">
      <header className="kv-staff-line">
        <h3>{title}</h3>
        <Badge tone={stopped ? 'gray' : 'blue'} compact>
          {t('wm.page.version', { n: version })}
        </Badge>
        {stopped ? (
          <Badge tone="gray" compact>
            {t('wm.page.stopped')}
          </Badge>
        ) : (
          <span className="kv-hint">{t('wm.page.rules', { n: method.ruleCount })}</span>
        )}
        <span className="ml-auto flex">
          <Button size="small" variant="ghost" aria-expanded={open} onClick={() => setOpen(!open)}>
            {t(open ? 'wm.page.collapse' : 'wm.page.expand')}
          </Button>
          {canManage && (
            <Button
              size="small"
              variant="ghost"
              busy={busy}
              onClick={() =>
                confirmThen(t(`wm.page.${toggle}Confirm`, { title }), () =>
                  (toggle === 'disable' ? extendedApi.disableWorkMethod : extendedApi.restoreWorkMethod)(
                    agentId,
                    skillName,
                  ),
                )
              }
            >
              {t(`wm.page.${toggle}`)}
            </Button>
          )}
        </span>
      </header>
      {method.description && <p>{method.description}</p>}
      <Hint>
        {dotted(
          when &&
            (confirmedBy?.name
              ? t('wm.page.confirmedBy', { name: confirmedBy.name, when })
              : t('wm.page.confirmedAt', { when })),
          !stopped && reads,
        )}{' '}
        {chat && <LinkButton onClick={() => openConversation(chat.id)}>{t('wm.page.source')}</LinkButton>}
      </Hint>
      <Failure error={error ?? (history.error && errorText(history.error, history.code))} />
      {open && !history.data && !history.error && <Hint role="status">{t('wm.page.loading')}</Hint>}
      {current && (
        <>
          <Caption>{t('wm.page.text')}</Caption>
          <ScrollWell label={t('wm.page.text')} className="kv-method-text">
            {stripFrontMatter(current.body)}
          </ScrollWell>
        </>
      )}
      {history.data && <Caption>{t('wm.page.history')}</Caption>}
      {history.data?.versions.map((each) => (
        <div key={each.id} className="kv-row kv-row-flush">
          <span className="kv-row-main">
            {t('wm.page.historyRow', { v: each.version, change: workMethodChangeLabel(t, each) })}
            <span className="kv-secondary line-clamp-2">{each.ruleText}</span>
            <span className="kv-row-meta">
              {dotted(
                each.decidedBy?.name && t('wm.page.by', { name: each.decidedBy.name }),
                each.decidedAt && formatTime(each.decidedAt),
                t('wm.page.reads', { n: each.readCount }),
              )}
            </span>
          </span>
          {each === current && (
            <Badge tone="green" compact>
              {t('wm.page.current')}
            </Badge>
          )}
          {canManage && each !== current && each.changeKind !== 'disable' && (
            <Button
              size="small"
              disabled={busy}
              onClick={() =>
                confirmThen(t('wm.page.rollbackConfirm', { title, v: each.version }), () =>
                  extendedApi.rollbackWorkMethod(agentId, skillName, each.version),
                )
              }
            >
              {t('wm.page.rollback')}
            </Button>
          )}
        </div>
      ))}
    </article>
  )
}
