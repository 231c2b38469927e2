import './entry.css'
import { type ReactNode, useState } from 'react'
import { BrandLogo, LogoMark } from './brand'
import { Button, type ButtonProps } from './button'
import { Card } from './card'
import { joinClassNames } from './class-names'
import { MountainArt } from './mountain-art'
import { WindowDragStrip } from './window-drag-strip'

interface EntryPageProps {
  logoSize?: number
  className?: string
  children: ReactNode
}

/** The ground of every screen that stands before the product: the mark over a column, ridges below. */
export function EntryPage({ logoSize = 56, className, children }: EntryPageProps) {
  return (
    <div className={joinClassNames('kv-sign', className)} data-kept>
      <WindowDragStrip />
      <MountainArt fadeFrom={0} />
      <main>
        <BrandLogo size={logoSize} />
        {children}
      </main>
    </div>
  )
}

interface EntryCardProps {
  /** An icon over the title. */
  mark?: ReactNode
  /** A line that leads into the title. */
  lead?: string
  title: string
  children?: ReactNode
}

export function EntryCard({ mark, lead, title, children }: EntryCardProps) {
  return (
    <Card className="kv-entry-card">
      {mark && (
        <span className="kv-entry-mark" aria-hidden>
          {mark}
        </span>
      )}
      <header>
        {lead && <p>{lead}</p>}
        <h1>{title}</h1>
      </header>
      {children}
    </Card>
  )
}

export const PrimaryActionButton = (button: ButtonProps) => <Button variant="primary" size="wide" {...button} />

/** The page's own first mark, or that of the wait before, which leaves the screen in the same moment. */
const isMarkShown = () =>
  [...document.querySelectorAll('[data-waiting-mark]')].some((mark) =>
    mark.checkVisibility?.({ opacityProperty: true }),
  )

/** Blank at first, so that a quick start flashes nothing; then the mark and a line that says what is awaited. */
export function WaitingPage({ text, action }: { text?: string; action?: ReactNode }) {
  const [goesOn] = useState(isMarkShown)
  return (
    <main className="kv-waiting">
      <WindowDragStrip />
      {text && (
        <div data-waiting-mark style={goesOn ? { animation: 'none' } : undefined}>
          <LogoMark size={48} />
          <p role="status">{text}</p>
          {action}
        </div>
      )}
    </main>
  )
}
