import type { ComponentProps, ReactNode } from 'react'
import type { RequirementDocument, SourceRef } from '@/core/api/live/requirements'
import { formatClockSeconds } from '@/core/format/durations'
import { translate, useTranslate } from '@/core/i18n'
import type { Resource } from '@/core/resource'
import { titleOrFallback } from '@/core/rules/live/requirements'
import { lookUp } from '@/core/rules/values'
import { useSession } from '@/core/session/session'
import { useParticipants } from '@/core/stores/participants'
import { Button } from '@/ui/button'
import { IconDocument, IconMic, IconPen, IconPhone, IconWarning } from '@/ui/icons'
import { useRequirementTimeFormat } from '@/ui/requirement-kit'
import { reveal } from '@/ui/reveal'
import { EmptyState } from '@/ui/states'
import './requirements.css'

export const requirementTitle = (requirement: { title: string }) =>
  titleOrFallback(requirement, translate('live.req.untitled'))

/** The names follow the list of colleagues, which may arrive after the requirement. */
export function usePersonNames(): (userId: string) => string {
  const [t, me, others] = [useTranslate(), useSession(({ user }) => user), useParticipants(({ byId }) => byId)]
  return (id) => (id === me?.id ? me.name || t('live.req.me') : (others[id]?.name ?? t('live.req.someone')))
}

export function WhenLoaded<Data>({ of, children }: { of: Resource<Data>; children(data: Data): ReactNode }) {
  const t = useTranslate()
  if (of.data) return children(of.data)
  if (of.error === null)
    return (
      <p role="status" className="kv-empty">
        {t('live.loading')}
      </p>
    )
  const retry = (
    <Button size="small" busy={of.loading} onClick={of.reload}>
      {t('live.retry')}
    </Button>
  )
  return (
    <EmptyState className="kv-failed" icon={<IconWarning />} action={retry}>
      <p role="alert">{t('live.req.loadFailed')}</p>
    </EmptyState>
  )
}

export function RadioRow({ label, hint, ...radio }: { label: string; hint?: string } & ComponentProps<'input'>) {
  return (
    <label className="kv-req-radio">
      <input type="radio" {...radio} />
      <span>
        {label}
        {hint && <small className="kv-row-meta">{hint}</small>}
      </span>
    </label>
  )
}

/** What takes the content's place for a while, with the way back. */
export function SideView(props: { title: string; closeLabel: string; onClose(): void; children: ReactNode }) {
  return (
    <section ref={focusOnOpening} tabIndex={-1} className="kv-req-side" aria-label={props.title}>
      <header>
        <h3>{props.title}</h3>
        <Button size="small" onClick={props.onClose}>
          {props.closeLabel}
        </Button>
      </header>
      {props.children}
    </section>
  )
}

/** What opens in place is often opened from far below, so it comes into sight too. */
export function focusOnOpening(element: HTMLElement | null): void {
  element?.focus({ preventScroll: true })
  reveal(element)
}

export function RequirementSourceChip({ source, document }: { source: SourceRef; document: RequirementDocument }) {
  const [t, time, nameOf] = [useTranslate(), useRequirementTimeFormat(), usePersonNames()]

  function describe(): [ReactNode, string] {
    if (source.kind === 'manual')
      return [<IconPen key="icon" />, t('live.req.source.manual', { who: nameOf(source.by), when: time(source.at) })]
    const { quote } = source
    if (source.kind === 'call') {
      const said = { who: nameOf(source.speakerId), when: time(source.at) }
      return [
        <IconPhone key="icon" />,
        quote ? t('live.req.source.call', { ...said, quote }) : t('live.req.source.callAll', said),
      ]
    }
    const { materialId, atSec, speaker: who = '' } = source
    const listed = document.materials.find(({ id }) => id === materialId)?.title
    const title = listed ?? lookUp(document.materialTitles, materialId) ?? t('live.req.materialUnknown')
    return atSec === undefined
      ? [<IconDocument key="icon" />, t('live.req.source.material', { title, quote })]
      : [<IconMic key="icon" />, t('live.req.source.recording', { title, quote, who, at: formatClockSeconds(atSec) })]
  }

  const [icon, text] = describe()
  return (
    <small className="kv-req-source" title={text}>
      {icon}
      <span>{text}</span>
    </small>
  )
}

export function RequirementLinkButton({ children, onClick }: { children: string; onClick(): void }) {
  return (
    <button type="button" className="kv-req-link" onClick={onClick}>
      {children}
    </button>
  )
}
