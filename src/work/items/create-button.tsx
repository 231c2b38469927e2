import { useState } from 'react'
import type { Message } from '@/core/chat/message'
import { firstLineSummary } from '@/core/format/excerpts'
import { useTranslate } from '@/core/i18n'
import { IconButton } from '@/ui/button'
import { IconWorkPlus } from '@/ui/icons'
import { onDemand } from '@/ui/layers/on-demand'

const WorkItemCreateDialog = onDemand(async () => (await import('./create-dialog')).WorkItemCreateDialog)

export function CreateWorkItemButton({ message }: { message: Message }) {
  const t = useTranslate()
  const [creating, setCreating] = useState(false)
  const text = message.body.trim() || message.attachment?.name.trim()
  if (!text) return null
  return (
    <>
      <IconButton label={t('wi.createFromMessage')} onClick={() => setCreating(true)}>
        <IconWorkPlus />
      </IconButton>
      {creating && (
        <WorkItemCreateDialog
          source={{ type: 'message', id: message.id, excerpt: firstLineSummary(text, 120) }}
          presetTitle={firstLineSummary(text)}
          onClose={() => setCreating(false)}
        />
      )}
    </>
  )
}
