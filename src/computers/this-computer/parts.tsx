// What all screens about this computer are put together from.
import './this-computer.css'
import { type ReactNode, useId } from 'react'
import { useTranslate } from '@/core/i18n'
import { useSession } from '@/core/session/session'
import { Button } from '@/ui/button'
import { IconCheckCircle, IconWarning } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { MountainArt } from '@/ui/mountain-art'

/** One subject of the computer's page, under its heading and the badge that says where it stands. */
export function Section({ title, badge, children }: { title: string; badge?: ReactNode; children: ReactNode }) {
  const id = useId()
  return (
    <section aria-labelledby={id} className="kv-setup-section">
      <header>
        <h3 id={id}>{title}</h3>
        {badge}
      </header>
      {children}
    </section>
  )
}

/** A note with more in it than a sentence: a list, a form, a button. */
export function Callout({ tone, children }: { tone?: 'warn' | 'alarm'; children: ReactNode }) {
  return <div className={`kv-note kv-setup-callout ${tone ? `kv-note-${tone}` : ''}`}>{children}</div>
}

export function UnsupportedNote() {
  const t = useTranslate()
  return (
    <Callout tone="warn">
      <b>{t('computer.unsupportedTitle')}</b>
      <p>{t('computer.unsupportedBody')}</p>
    </Callout>
  )
}

/** The outcome of a screen's last action. It stays in sight, however far above its button stands. */
export function MessageBox({ error, report }: { error: string | null; report?: string | null }) {
  if (!error && !report) return null
  return (
    <InfoNote tone={error ? 'alarm' : 'quiet'} role={error ? 'alert' : 'status'} className="kv-setup-message">
      {error ? <IconWarning className="kv-text-red" /> : <IconCheckCircle className="kv-text-green" />}
      {error ?? report}
    </InfoNote>
  )
}

/** Forgets the session on this device only. */
export function SignOutButton() {
  const t = useTranslate()
  return (
    <Button variant="ghost" onClick={() => useSession.getState().clear()}>
      {t('computer.signOut')}
    </Button>
  )
}

/** A whole window with one column in it. `top` is what the window is dragged by. */
export function SetupWindow({ top, children }: { top: ReactNode; children: ReactNode }) {
  return (
    <div className="kv-setup-window">
      <MountainArt fadeFrom={0} />
      {top}
      <div>
        <main className="kv-setup-stack">{children}</main>
      </div>
    </div>
  )
}
