import type { ReactNode } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { Card } from '@/ui/card'
import { EntryPage, PrimaryActionButton } from '@/ui/entry-page'
import type { SuspendedNotice, WaitlistNotice } from '../entry/address'
import { DOWNLOAD_PAGE_URL, DownloadLink } from './desktop-app-links'

/** Fills a placeholder, so that the text can be cut there and a piece put in. */
const HOLE = '\uFFFC'

function withPiece(text: string, piece: ReactNode): ReactNode {
  const [before, after] = text.split(HOLE)
  return (
    <>
      {before}
      {piece}
      {after}
    </>
  )
}

interface AccountNoticeProps {
  emoji: string
  title: string
  /** With a hole for the address. */
  text: string
  email: string
  done: string
  children: ReactNode
}

function AccountNotice({ emoji, title, text, email, done, children }: AccountNoticeProps) {
  return (
    <EntryPage className="mirvox-waitlist-screen">
      <Card className="kv-entry-card mirvox-waitlist-card">
        <span className="kv-entry-mark mirvox-waitlist-emoji" aria-hidden>
          {emoji}
        </span>
        <h1 className="mirvox-waitlist-title">{title}</h1>
        <p className="mirvox-waitlist-sub">{withPiece(text, <b className="mirvox-waitlist-email">{email}</b>)}</p>
        {children}
        {/* The notice has left the address already, so a reload starts the client as usual. */}
        <PrimaryActionButton onClick={() => location.reload()}>{done}</PrimaryActionButton>
      </Card>
    </EntryPage>
  )
}

export function WaitlistConfirmedScreen({ email }: WaitlistNotice) {
  const t = useBaseTranslate()
  return (
    <AccountNotice
      emoji="⏳"
      title={t('waitlist.confirmedTitle')}
      text={t('waitlist.confirmedBody', { email: HOLE })}
      email={email || t('waitlist.confirmedEmailFallback')}
      done={t('waitlist.confirmedDone')}
    >
      {DOWNLOAD_PAGE_URL && (
        <p className="kv-hint">
          {withPiece(t('waitlist.confirmedFooter', { link: HOLE }), <DownloadLink variant="text" />)}
        </p>
      )}
    </AccountNotice>
  )
}

export function SuspendedScreen({ email, reason }: SuspendedNotice) {
  const t = useBaseTranslate()
  return (
    <AccountNotice
      emoji="🔒"
      title={t('waitlist.suspendedTitle')}
      text={t('waitlist.suspendedBody', { email: HOLE })}
      email={email || t('waitlist.suspendedEmailFallback')}
      done={t('waitlist.suspendedDone')}
    >
      {reason && (
        <div className="kv-note mirvox-suspended-reason">
          <b className="mirvox-suspended-reason-label">{t('waitlist.suspendedReasonLabel')}</b>
          <p className="mirvox-suspended-reason-body">{reason}</p>
        </div>
      )}
      <p className="kv-hint">{t('waitlist.suspendedFooter')}</p>
    </AccountNotice>
  )
}
