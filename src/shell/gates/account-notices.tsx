import type { ReactNode } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { InfoNote } from '@/ui/info-note'
import type { SuspendedNotice, WaitlistNotice } from '../entry/address'
import { EntryCard, EntryPage, PrimaryActionButton } from '../entry/entry-page'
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

// The notice has left the address already, so a reload starts the client as usual.
const moveOn = () => location.reload()

export function WaitlistConfirmedScreen({ email }: WaitlistNotice) {
  const t = useBaseTranslate()
  return (
    <EntryPage>
      <EntryCard mark="⏳" title={t('waitlist.confirmedTitle')}>
        <p>
          {withPiece(
            t('waitlist.confirmedBody', { email: HOLE }),
            <b>{email || t('waitlist.confirmedEmailFallback')}</b>,
          )}
        </p>
        {DOWNLOAD_PAGE_URL && (
          <p className="kv-hint">
            {withPiece(t('waitlist.confirmedFooter', { link: HOLE }), <DownloadLink variant="text" />)}
          </p>
        )}
        <PrimaryActionButton onClick={moveOn}>{t('waitlist.confirmedDone')}</PrimaryActionButton>
      </EntryCard>
    </EntryPage>
  )
}

export function SuspendedScreen({ email, reason }: SuspendedNotice) {
  const t = useBaseTranslate()
  return (
    <EntryPage>
      <EntryCard mark="🔒" title={t('waitlist.suspendedTitle')}>
        <p>
          {withPiece(
            t('waitlist.suspendedBody', { email: HOLE }),
            <b>{email || t('waitlist.suspendedEmailFallback')}</b>,
          )}
        </p>
        {reason && (
          <InfoNote>
            <b>{t('waitlist.suspendedReasonLabel')}</b>
            {reason}
          </InfoNote>
        )}
        <p className="kv-hint">{t('waitlist.suspendedFooter')}</p>
        <PrimaryActionButton onClick={moveOn}>{t('waitlist.suspendedDone')}</PrimaryActionButton>
      </EntryCard>
    </EntryPage>
  )
}
