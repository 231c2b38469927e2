import { hasUnsaved } from '@/core/device/unsaved'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { openConversation, openDocument } from '@/core/navigation/openers'
import { useParticipants } from '@/core/stores/participants'
import { Avatar } from '@/ui/avatars/avatar'
import { Badge } from '@/ui/badge'
import { GlyphCalendar } from '@/ui/icons'
import { askToLeave } from '@/ui/layers/prompts'
import { NoticeCard } from './notice-card'
import type { InAppToast } from './toasts'

const OPENERS: Record<InAppToast['kind'], (subjectId: string) => void> = {
  message: openConversation,
  'doc.mention': openDocument,
  'calendar.reminder': () => useKovraNav.getState().go({ name: 'calendar' }),
}

interface ToastCardsProps {
  toasts: InAppToast[]
  onDismiss(id: string): void
  /** Gives all of them up, when this code can't be fetched. */
  onClose(): void
}

export function ToastCards({ toasts, onDismiss }: ToastCardsProps) {
  async function open({ id, kind, subjectId }: InAppToast) {
    window.focus()
    onDismiss(id)
    // The card lies above every dialog, and leads away from it.
    if (!hasUnsaved() || (await askToLeave())) OPENERS[kind](subjectId)
  }
  return (
    <div className="kv-notice-cards kv-toast-stack">
      {toasts.map((toast) => (
        <ToastCard key={toast.id} toast={toast} onClick={() => open(toast)} onDismiss={() => onDismiss(toast.id)} />
      ))}
    </div>
  )
}

function ToastCard({ toast, ...handlers }: { toast: InAppToast; onClick(): void; onDismiss(): void }) {
  const t = useTranslate()
  const base = useBaseTranslate()
  const author = useParticipants(({ byId }) => byId[toast.authorId])
  const isReminder = toast.kind === 'calendar.reminder'
  const n = toast.count - 1
  const stranger = <span className="kv-notice-card-disc kv-tone-gray" />
  const calendar = (
    <span className="kv-notice-card-disc kv-tone-blue">
      <GlyphCalendar />
    </span>
  )
  return (
    <NoticeCard
      {...handlers}
      at={toast.at}
      picture={isReminder ? calendar : author ? <Avatar p={author} size={32} showStatus={false} /> : stranger}
      title={isReminder ? toast.conversationTitle : (author?.name ?? toast.authorId)}
      place={isReminder ? base('notif.calendarReminder') : toast.conversationTitle}
      body={toast.body}
      pill={
        n > 0 && (
          <Badge tone="gray" compact title={t('toast.moreTitle', { n })}>
            {t('toast.more', { n })}
          </Badge>
        )
      }
    />
  )
}
