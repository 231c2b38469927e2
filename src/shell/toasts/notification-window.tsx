// The desktop app's second window. It has no session: it shows what the main window pushes, and reports its needs.
import { type RefObject, useEffect, useRef, useState } from 'react'
import { type DesktopToast, desktopBridge } from '@/core/device/bridge'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { initialOf } from '@/core/rules/account/display-name'
import { AvatarFace } from '@/ui/avatars/avatar-face'
import { IconButton } from '@/ui/button'
import { IconClose } from '@/ui/icons'
import { NoticeCard } from './notice-card'
import { useColumnMotion } from './use-column-motion'

const MAX_NOTIFICATION_CARDS = 5
const NOTIFICATION_IDLE_MS = 220
const HEIGHT_MARGIN_PX = 12

const notify = () => desktopBridge()?.notify

function withCard(cards: DesktopToast[], toast: DesktopToast): DesktopToast[] {
  const isHeld = toast.messageId && cards.some(({ messageId }) => messageId === toast.messageId)
  return isHeld ? cards : [...cards, toast].slice(-MAX_NOTIFICATION_CARDS)
}

export function DesktopNotificationWindow() {
  const [cards, setCards] = useState<DesktopToast[]>([])
  const column = useRef<HTMLDivElement>(null)
  useColumnMotion(column)
  useWindowReports(column, cards.length)
  useEffect(() => {
    const stop = notify()?.onPush?.((toast) => setCards((held) => withCard(held, toast)))
    notify()?.ready?.()
    return stop
  }, [])

  const dismiss = (toast: DesktopToast) => setCards((held) => held.filter((card) => card !== toast))
  function open(toast: DesktopToast) {
    notify()?.focusConvo?.(toast.conversationId)
    dismiss(toast)
  }

  return (
    <div ref={column} aria-live="polite" className="kv-notice-cards kv-notification-cards">
      {cards.map((toast) => (
        <NotificationCard key={toast.id} toast={toast} onClick={() => open(toast)} onDismiss={() => dismiss(toast)} />
      ))}
    </div>
  )
}

function reportHeight(column: HTMLElement): void {
  const { height } = column.getBoundingClientRect()
  if (height > 0) notify()?.setHeight?.(Math.ceil(height) + HEIGHT_MARGIN_PX)
}

/** The app sizes the window, lets the mouse through an empty one, and shows it only once it is painted. */
function useWindowReports(ref: RefObject<HTMLElement | null>, count: number): void {
  const lastCount = useRef(0)
  useEffect(() => {
    const [column, before] = [ref.current, lastCount.current]
    lastCount.current = count
    if (!column) return
    if (count === 0) {
      const timer = before > 0 ? setTimeout(() => notify()?.setInteractive?.(false), NOTIFICATION_IDLE_MS) : undefined
      return () => clearTimeout(timer)
    }
    if (before === 0) {
      notify()?.setInteractive?.(true)
      requestAnimationFrame(() =>
        requestAnimationFrame(() => {
          reportHeight(column)
          notify()?.painted?.()
        }),
      )
    } else if (count > before) requestAnimationFrame(() => notify()?.painted?.())

    // A hidden window draws no frames, and without frames no observer is called.
    reportHeight(column)
    const observer = new ResizeObserver(() => reportHeight(column))
    observer.observe(column)
    return () => observer.disconnect()
  }, [ref, count])
}

function NotificationCard({ toast, ...handlers }: { toast: DesktopToast; onClick(): void; onDismiss(): void }) {
  const t = useTranslate()
  const base = useBaseTranslate()
  const n = toast.unreadCount
  return (
    <NoticeCard
      {...handlers}
      at={toast.at}
      picture={<NotificationAvatar toast={toast} />}
      title={toast.authorName}
      place={toast.conversationTitle}
      body={toast.body}
      pill={
        n > 1 && (
          <span className="kv-count" title={t('toast.unreadTitle', { n })}>
            {n}
          </span>
        )
      }
    >
      <IconButton label={base('notif.dismissAria')} onClick={handlers.onDismiss}>
        <IconClose />
      </IconButton>
    </NoticeCard>
  )
}

function NotificationAvatar({ toast }: { toast: DesktopToast }) {
  const { authorId: id, authorName: name, authorInitial, authorAvatarUrl: avatarUrl, authorAvatarBg } = toast
  const initial = initialOf(authorInitial || name || '?')
  const avatarBg = authorAvatarBg || 'var(--kv-line-field)'
  return <AvatarFace p={{ id, kind: 'human', name, initial, avatarUrl, avatarBg }} size={32} />
}
