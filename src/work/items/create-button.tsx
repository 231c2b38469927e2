import { useState } from 'react'
import { gistOf, type Message } from '@/core/chat/message'
import { useTranslate } from '@/core/i18n'
import { IconButton } from '@/ui/button'
import { IconWorkPlus } from '@/ui/icons'
import { onDemand } from '@/ui/layers/on-demand'

const WorkFromMessageDialog = onDemand(async () => (await import('./create-dialog')).WorkFromMessageDialog)

export function CreateWorkItemButton({ message }: { message: Message }) {
  const t = useTranslate()
  const [creating, setCreating] = useState(false)
  if (!gistOf(message)) return null
  return (
    <>
      <IconButton label={t('wi.createFromMessage')} onClick={() => setCreating(true)}>
        <IconWorkPlus />
      </IconButton>
      {creating && <WorkFromMessageDialog message={message} onClose={() => setCreating(false)} />}
    </>
  )
}
