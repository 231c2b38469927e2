import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { BoardCard } from '@/core/api/work/boards'
import { useTranslate } from '@/core/i18n'
import { openWorkItem } from '@/core/navigation/openers'
import { useResource } from '@/core/resource'
import { closedNoticeKey } from '@/core/rules/work/work-items'
import { Button } from '@/ui/button'
import { IconBriefcase, IconWorkPlus } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { WorkItemCreateDialog } from '../../items/create-dialog'
import { RunFailureNotice } from '../../items/run-failure-notice'

export function CardWorkItemLink({ card: { id, title, workItemId } }: { card: BoardCard }) {
  const t = useTranslate()
  const [promoting, setPromoting] = useState(false)
  return (
    <>
      {workItemId ? (
        <Button
          size="small"
          icon={<IconBriefcase />}
          title={t('wi.openTrace')}
          onClick={() => openWorkItem(workItemId)}
        >
          {t('wi.belongsTo')}
        </Button>
      ) : (
        <Button size="small" icon={<IconWorkPlus />} title={t('wi.promoteHint')} onClick={() => setPromoting(true)}>
          {t('wi.promote')}
        </Button>
      )}
      {promoting && (
        <WorkItemCreateDialog
          source={{ type: 'card', id }}
          presetTitle={title}
          attachCardId={id}
          onClose={() => setPromoting(false)}
          onCreated={(item) => openWorkItem(item.id)}
        />
      )}
    </>
  )
}

export function CardWaitingNotice({ card: { workItemId, workItemStatus } }: { card: BoardCard }) {
  const t = useTranslate()
  const { data } = useResource(
    workItemId && `card-work-notice:${workItemId}`,
    () => extendedApi.workItem(workItemId ?? ''),
    {
      refreshOn: ['board.changed'],
      revision: workItemStatus ?? '',
    },
  )
  if (!data) return null
  const { status } = data.item
  const input = status === 'waiting_input' && data.waiting?.input
  if (input) {
    const where = input.askedIn && (input.askedIn.title || t('wi.waitingNotice.directChat'))
    return (
      <div role="note" className="kv-note kv-note-warn">
        <b>{where ? t('wi.waitingNotice.titleIn', { where }) : t('wi.waitingNotice.title')}</b>
        <p className="whitespace-pre-wrap">{input.question}</p>
        <small>{where ? t('wi.waitingNotice.howIn', { where }) : t('wi.waitingNotice.how')}</small>
      </div>
    )
  }
  if (status === 'blocked') return <RunFailureNotice failure={data.runFailure} />
  const closed = closedNoticeKey(status)
  return closed && <InfoNote>{t(closed)}</InfoNote>
}
