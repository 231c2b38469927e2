import type { Conversation } from '@/core/chat/conversation'
import { useBaseTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { useRequest } from '@/ui/use-request'
import { leaveConversation } from '../list/conversation-changes'

export function LeaveGroupDialog({ group, onClose }: { group: Conversation; onClose(): void }) {
  const t = useBaseTranslate()
  const { busy, held, error, run } = useRequest()
  const leave = () => run(() => leaveConversation(group.id), onClose)

  const footer = (
    <>
      <Button data-autofocus disabled={held} onClick={onClose}>
        {t('common.cancel')}
      </Button>
      <Button variant="danger" busy={busy} onClick={leave}>
        {t(busy ? 'convo.leaving' : 'convo.leaveGroup')}
      </Button>
    </>
  )
  return (
    <ModalDialog
      title={t('convo.leaveTitle', { title: group.title })}
      width={440}
      held={held}
      onClose={onClose}
      footer={footer}
    >
      <p className="kv-secondary">{t('convo.leaveWarning')}</p>
      {error && <FieldError>{error}</FieldError>}
    </ModalDialog>
  )
}
