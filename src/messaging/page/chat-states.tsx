// What stands where messages would: above the first one, while they load, after that failed, without a conversation.
import { type ReactNode, useEffect, useState } from 'react'
import { unreadTotal } from '@/core/chat/conversation'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { useConversations } from '@/core/stores/conversations'
import { useMessages } from '@/core/stores/messages'
import { Button } from '@/ui/button'
import { IconRefresh, IconWarning } from '@/ui/icons'
import { MountainArt } from '@/ui/mountain-art'
import { EmptyState } from '@/ui/states'
import { TypingDots } from '@/ui/typing-dots'
import './chat-states.css'

const GATHERING_SHOW_DELAY_MS = 400
const GATHERING_MIN_VISIBLE_MS = 500

export function HistoryHeader({ conversationId }: { conversationId: string }) {
  const t = useBaseTranslate()
  const isComplete = useMessages((state) => state.hasMoreOlder[conversationId] === false)
  const loading = useMessages((state) => state.loadingOlder.has(conversationId))
  if (isComplete) return <p className="kv-history kv-divider">{t('chat.beginning')}</p>
  return <p className="kv-history kv-system">{loading && t('chat.loadingEarlier')}</p>
}

/** A quick load shows nothing, and a slow one shows its sign for long enough not to flicker. */
export function useGathering(loading: boolean): boolean {
  const [shownAt, setShownAt] = useState<number | null>(null)
  useEffect(() => {
    if (loading === (shownAt !== null)) return
    const wait = shownAt === null ? GATHERING_SHOW_DELAY_MS : shownAt + GATHERING_MIN_VISIBLE_MS - Date.now()
    const timer = setTimeout(() => setShownAt(loading ? Date.now() : null), wait)
    return () => clearTimeout(timer)
  }, [loading, shownAt])
  return shownAt !== null
}

export function ChatGatheringState() {
  const t = useBaseTranslate()
  return (
    <div className="kv-chat-state kv-gathering" role="status">
      <TypingDots />
      {t('chat.gathering')}
    </div>
  )
}

interface LoadFailure {
  message: string
  retrying: boolean
  onRetry(): void
}

/** The store forgets a failure when the retry begins; the screen keeps it until the retry ends. */
export function useLoadFailure(conversationId: string): LoadFailure | null {
  const [retried, setRetried] = useState<string>()
  const message = useMessages((state) => state.errors[conversationId]) ?? retried
  async function onRetry() {
    setRetried(message)
    await useMessages.getState().retryLoad(conversationId)
    setRetried(undefined)
  }
  return message ? { message, retrying: retried !== undefined, onRetry } : null
}

export function ChatLoadFailed({ message, retrying, onRetry }: LoadFailure) {
  const t = useBaseTranslate()
  const button = (
    <Button size="small" icon={<IconRefresh />} busy={retrying} onClick={onRetry}>
      {t(retrying ? 'chat.retrying' : 'chat.tryAgain')}
    </Button>
  )
  return (
    <div className="kv-chat-state" role="alert">
      <EmptyState className="kv-failed" icon={<IconWarning />} hint={message} action={button}>
        {t('chat.loadFailed')}
      </EmptyState>
    </div>
  )
}

function BrandHeroCard({ title, subtitle, footer }: { title: string; subtitle: string; footer?: ReactNode }) {
  const t = useTranslate()
  return (
    <div className="kv-brand-card">
      <div className="kv-hero">
        <MountainArt />
        <b>{t('brand.name')}</b>
        <small>{t('brand.tagline')}</small>
      </div>
      <h2>{title}</h2>
      <p>{subtitle}</p>
      {footer && <footer>{footer}</footer>}
    </div>
  )
}

export function ChatEmptyState() {
  const t = useBaseTranslate()
  const count = useConversations(({ list }) => list.length)
  const unread = useConversations(({ list }) => unreadTotal(list))
  const footer = count > 0 && (
    <>
      <b>{count}</b> {t(count === 1 ? 'chat.threadWaiting' : 'chat.threadsWaiting')}
      {unread > 0 && (
        <>
          {' · '}
          <b>{unread}</b> {t('chat.unread')}
        </>
      )}
    </>
  )
  return (
    <div className="kv-chat-state">
      <BrandHeroCard title={t('chat.emptyTitle')} subtitle={t('chat.emptySub')} footer={footer} />
    </div>
  )
}
