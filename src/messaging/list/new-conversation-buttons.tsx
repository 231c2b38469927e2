import { useBaseTranslate } from '@/core/i18n'
import { useApp } from '@/core/stores/app'
import { IconButton } from '@/ui/button'
import { IconMail, IconPlus } from '@/ui/icons'
import { openGroupDialog } from '../groups/group-dialogs'

/** In the head of the desktop's list, and of the phone's. */
export function NewConversationButtons() {
  const t = useBaseTranslate()
  return (
    <>
      <IconButton label={t('convo.newGroup')} onClick={() => openGroupDialog({ kind: 'create' })}>
        <IconPlus />
      </IconButton>
      <IconButton label={t('convo.newEmail')} onClick={useApp.getState().openComposeNew}>
        <IconMail />
      </IconButton>
    </>
  )
}
