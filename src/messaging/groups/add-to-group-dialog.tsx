import { useState } from 'react'
import type { Named } from '@/core/api/common'
import { type Conversation, isArchivedGroup } from '@/core/chat/conversation'
import { useBaseTranslate } from '@/core/i18n'
import { useConversations } from '@/core/stores/conversations'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { IconCheckCircle, IconUsers } from '@/ui/icons'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { RowText } from '@/ui/row-text'
import { EmptyState } from '@/ui/states'
import { useRequest } from '@/ui/use-request'
import { ConversationAvatar } from '../list/conversation-avatar'
import { addMember } from './add-member'
import { memberCountText } from './member-texts'
import './group-dialogs.css'

export function AddToGroupDialog({ participant: { id, name }, onClose }: { participant: Named; onClose(): void }) {
  const t = useBaseTranslate()
  const { busy, error, run } = useRequest()
  const [joined, setJoined] = useState<Conversation | null>(null)
  const list = useConversations((conversations) => conversations.list)
  const groups = list.filter((row) => row.kind === 'group' && !isArchivedGroup(row) && !row.members.includes(id))
  const addTo = (group: Conversation) => run(() => addMember(group.id, id).then(() => setJoined(group)))

  const footer = joined ? (
    <Button key="done" autoFocus variant="primary" onClick={onClose}>
      {t('common.done')}
    </Button>
  ) : (
    <Button onClick={onClose}>{t('common.cancel')}</Button>
  )

  function body() {
    if (joined) {
      return (
        <EmptyState icon={<IconCheckCircle className="kv-text-green" />} hint={t('convo.willSeeMessages', { name })}>
          <p role="status" className="wrap-anywhere">{`${t('convo.addedTo')} "${joined.title}".`}</p>
        </EmptyState>
      )
    }
    if (groups.length === 0) return <EmptyState icon={<IconUsers />}>{t('convo.noGroupsForAdd', { name })}</EmptyState>
    return (
      <div className="kv-scroll kv-picks">
        {groups.map((group) => (
          <button
            key={group.id}
            type="button"
            className="kv-row"
            aria-disabled={busy}
            onClick={() => busy || addTo(group)}
          >
            <ConversationAvatar conversation={group} size={32} showStatus={false} />
            <RowText title={group.title} meta={memberCountText(group, t)} />
            <small className="kv-text-blue">+ {t('convo.add')}</small>
          </button>
        ))}
      </div>
    )
  }

  return (
    <ModalDialog
      title={t('convo.addToTitle', { name })}
      subtitle={t('convo.addToGroupPrompt')}
      width={440}
      onClose={onClose}
      footer={footer}
    >
      {body()}
      {error && <FieldError>{error}</FieldError>}
    </ModalDialog>
  )
}
