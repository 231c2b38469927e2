import { type ComponentProps, type ReactNode, useCallback } from 'react'
import type { Tone } from '@/core/rules/tone'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { ConsoleTabs } from '@/ui/console/console-tabs'
import { Pill } from '@/ui/console/pill'
import { IconRefresh } from '@/ui/icons'
import { reveal } from '@/ui/reveal'
import { linkTo } from '../routing/navigation'
import { companyRoute } from '../routing/route'

export function ErrorBanner({ error, onRetry }: { error: string | null | undefined; onRetry?(): void }) {
  if (!error) return null
  return (
    <div role="alert" className="kv-note kv-note-alarm kv-error-banner">
      <span>{error}</span>
      {onRetry && (
        <Button size="small" onClick={() => onRetry()}>
          重试
        </Button>
      )}
    </div>
  )
}

interface OutcomeProps {
  of: { error?: string | null; notice?: string | null }
  /** Over rows that show a success themselves: only a failure scrolls away from the one that was pressed. */
  overRows?: boolean
  /** Reads anew what a failure was about. */
  onRetry?(): void
  /** What can be done next after a success. */
  children?: ReactNode
}

/** How the last action ended. It comes into sight, since its button may stand a screen away. */
export function Outcome({ of: { error, notice }, overRows, onRetry, children }: OutcomeProps) {
  if (!error && !notice) return null
  return (
    <div key={error ?? notice} ref={error || !overRows ? reveal : undefined} className="kv-outcome">
      <ErrorBanner error={error} onRetry={onRetry} />
      {notice && (
        <div role="status" className="kv-note kv-tone-green kv-error-banner">
          <span>{notice}</span>
          {children}
        </div>
      )}
    </div>
  )
}

/** What is under way. */
export function StatusLine({ loading, children }: { loading?: boolean; children?: ReactNode }) {
  return children ? (
    <p role="status" className={loading ? 'kv-hint kv-loading' : 'kv-hint'}>
      {children}
    </p>
  ) : null
}

/** The banner of a load that failed, or the line of one that has nothing to show yet. */
export function LoadState({
  of,
  loading,
}: {
  of: { data: unknown; error: string | null; reload(): void }
  loading?: string
}) {
  if (of.error) return <ErrorBanner error={of.error} onRetry={of.reload} />
  return <StatusLine loading>{!of.data && loading}</StatusLine>
}

/** A page that scrolls as one column. */
export const ConsoleView = ({ children }: { children: ReactNode }) => (
  <div className="kv-view kv-steady kv-console kv-scroll">{children}</div>
)

/** The tabs of one record's page. Their bar stays in sight, so the next tab may be chosen from far down the last one. */
export function PageTabs<Key extends string>(props: ComponentProps<typeof ConsoleTabs<Key>>) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for each tab
  const bar = useCallback(
    (element: HTMLElement | null) => {
      element?.closest('.kv-scroll')?.scrollTo(0, 0)
      // On a phone the chosen tab may lie past the edge.
      element?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
    },
    [props.active],
  )
  return (
    <div ref={bar} className="kv-company-tabs">
      <ConsoleTabs {...props} />
    </div>
  )
}

/** The way back from one record to its list. */
export const Breadcrumb = ({
  link,
  label,
  name = '…',
}: {
  link: ReturnType<typeof linkTo>
  label: string
  name?: string
}) => (
  <nav aria-label="位置" className="kv-console-crumb">
    <a {...link}>{label}</a>
    <span aria-hidden>›</span>
    {name}
  </nav>
)

interface SectionCardProps {
  title?: string
  /** Stands at the far end of the head; a text is drawn quietly. */
  extra?: ReactNode
  id?: string
  children: ReactNode
}

export function SectionCard({ title, extra, id, children }: SectionCardProps) {
  return (
    <Card id={id} aria-label={title} className="kv-section">
      {title && (
        <CardHead title={title} extra={typeof extra === 'string' ? <span className="kv-hint">{extra}</span> : extra} />
      )}
      {children}
    </Card>
  )
}

/** A section of a card or a drawer. */
export function Subsection({ title, hint, children }: { title: string; hint?: ReactNode; children?: ReactNode }) {
  return (
    <section className="kv-section">
      <h3 className="kv-label-small">{title}</h3>
      {hint && <p className="kv-hint">{hint}</p>}
      {children}
    </section>
  )
}

export const SmallButton = (props: ComponentProps<typeof Button>) => <Button size="small" {...props} />

export function RefreshButton({ loading, reload }: { loading: boolean; reload(): void }) {
  return (
    <Button
      variant="ghost"
      className="min-w-25 md:justify-end"
      icon={<IconRefresh />}
      busy={loading}
      onClick={() => reload()}
    >
      {loading ? '刷新中…' : '刷新'}
    </Button>
  )
}

export interface Standing {
  tone: Tone
  label: string
}

export const StandingPill = ({ tone, label }: Standing) => <Pill tone={tone}>{label}</Pill>

export const EmployeeLink = ({ id, companyId, name }: { id: string; companyId: string; name: string }) => (
  <a className="kv-link" {...linkTo(companyRoute(companyId, 'employees', id))}>
    {name}
  </a>
)

/** A row of labelled numbers. */
export function Figures({ figures }: { figures: Record<string, ReactNode> }) {
  return (
    <dl className="kv-figures">
      {Object.entries(figures).map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  )
}
