import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useNow } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openWorkItem } from '@/core/navigation/openers'
import {
  type CallHandoffAnswer,
  ceilSeconds,
  HANDOFF_CARD_MS,
  HANDOFF_NOTICE_MS,
  HANDOFF_UNDO_MAX_MS,
  handoffConfirmControl,
  handoffDisplayForm,
  handoffUndoRemainingMs,
  isLongText,
  type TrackedCallHandoff,
} from '@/core/rules/live/call-handoffs'
import { codePointCount } from '@/core/rules/values'
import { Button } from '@/ui/button'
import { cssVars } from '@/ui/css-vars'
import { IconArrowRight, IconCheckCircle, IconCube } from '@/ui/icons'
import { takeLostFocus } from '@/ui/layers/focus'
import { HandoffStatusRow } from '../records/call-handoff-list'
import type { LiveCallSnapshot } from '../session/snapshot'
import { useRecent } from '../use-recent'

const LONG_DETAILS_CHARS = 60

interface PanelProps {
  name: string
  snapshot: LiveCallSnapshot
  /** Whether the answer went out. */
  onAnswer(id: string, answer: CallHandoffAnswer): boolean
}

type CardProps = PanelProps & { handoff: TrackedCallHandoff }

export function LiveHandoffPanel(props: PanelProps) {
  const t = useTranslate()
  const { handoffs, handoffNotice } = props.snapshot
  const notice = useRecent(handoffNotice, HANDOFF_NOTICE_MS)
  const [list, setList] = useState<HTMLElement | null>(null)
  const seen = useRef<TrackedCallHandoff[]>([])
  // The list may have room for only one: the newest that can still be answered, or else the one with news.
  useEffect(() => {
    const hasNews = ({ id, state }: TrackedCallHandoff) =>
      !seen.current.some((each) => each.id === id && each.state === state)
    const changed = handoffs.findLastIndex(hasNews)
    if (!list || changed < 0) return
    seen.current = handoffs
    const shown = [...list.querySelectorAll('[data-open]')].at(-1) ?? [...list.children].at(changed - handoffs.length)
    shown?.scrollIntoView({ block: 'nearest' })
    // An answer takes away the button that gave it.
    takeLostFocus(list)
  }, [list, handoffs])
  if (handoffs.length === 0 && !notice) return null
  return (
    <div ref={setList} tabIndex={-1} className="kv-call-handoffs" aria-live="polite">
      {notice && <p className="kv-hint">{t(`live.handoff.err.${notice.code}`)}</p>}
      {handoffs.map((handoff) => (
        <Handoff key={handoff.id} {...props} handoff={handoff} />
      ))}
    </div>
  )
}

function Handoff(props: CardProps) {
  const t = useTranslate()
  const { handoff, name } = props
  const isFresh = useRecent(handoff.state, HANDOFF_CARD_MS) !== null
  const form = handoffDisplayForm(handoff, isFresh ? 0 : HANDOFF_CARD_MS)
  if (form === 'offer' || form === 'undo') return <Proposal {...props} />
  if (form === 'line') return <HandoffStatusRow handoff={handoff} name={name} live />

  const { title, result, workItem } = handoff
  const isDone = form === 'result'
  return (
    <section
      className="kv-call-handoff"
      data-settled
      aria-label={isDone ? t('live.handoff.doneLabel', { name }) : undefined}
    >
      <header>
        <IconCheckCircle />
        <span>{isDone ? t('live.handoff.done', { name }) : t('live.handoff.working', { name })}</span>
        {workItem && (
          <Button size="small" onClick={() => openWorkItem(workItem.id)}>
            {t('live.work.open')}
            <IconArrowRight />
          </Button>
        )}
      </header>
      <b className={isDone ? undefined : 'kv-cut'}>{title}</b>
      {isDone && (
        <Clamped lines={4} long={isLongText(result?.text ?? '')}>
          {result?.text || t('live.handoff.noResultText')}
        </Clamped>
      )}
      {result?.truncated && <p className="kv-hint">{t('live.handoff.resultInChat')}</p>}
    </section>
  )
}

/** An offer that waits for an answer, or one that counts down and can be undone. */
function Proposal({ handoff, name, snapshot, onAnswer }: CardProps) {
  const t = useTranslate()
  const [notSent, setNotSent] = useState(false)
  const { id, title, details } = handoff
  const leftMs = handoffUndoRemainingMs(handoff, useNow(handoff.autoConfirmAt !== undefined, 250))
  const { enabled, busy } = handoffConfirmControl(handoff, {
    live: snapshot.phase === 'live',
    sent: snapshot.handoffSent[id],
  })
  const answering = (answer: CallHandoffAnswer, label: string) => ({
    size: 'small' as const,
    disabled: !enabled,
    onClick: () => setNotSent(!onAnswer(id, answer)),
    children: <span className="kv-cut">{busy === answer ? t('live.handoff.sending') : label}</span>,
  })
  const texts = (
    <>
      <b>{title}</b>
      {details && (
        <Clamped lines={2} long={codePointCount(details) > LONG_DETAILS_CHARS}>
          {details}
        </Clamped>
      )}
      <p className="kv-hint">
        {t(leftMs === null ? 'live.handoff.consequence' : 'live.handoff.autoConsequence', { name })}
      </p>
      {notSent && <p className="kv-error">{t('live.handoff.notSent')}</p>}
    </>
  )

  if (leftMs === null) {
    return (
      <section className="kv-call-handoff" data-open aria-label={t('live.handoff.offerLabel', { name })}>
        <header>
          <IconCube />
          {t('live.handoff.offer', { name })}
        </header>
        {texts}
        <footer className="kv-actions">
          <Button {...answering('cancel', t('live.handoff.decline'))} />
          <Button
            variant="primary"
            icon={<IconCube />}
            {...answering('confirm', t('live.handoff.confirm', { name }))}
          />
        </footer>
      </section>
    )
  }
  const n = ceilSeconds(leftMs)
  return (
    <section className="kv-call-handoff" data-open aria-label={t('live.handoff.autoLabel', { name })}>
      <header>
        <IconCube />
        <span>{n > 0 ? t('live.handoff.autoCountdown', { name, n }) : t('live.handoff.autoPending')}</span>
        <Button {...answering('cancel', t('live.handoff.undo'))} />
      </header>
      {texts}
      <i style={cssVars({ left: leftMs / HANDOFF_UNDO_MAX_MS })} />
    </section>
  )
}

function Clamped({ lines, long, children }: { lines: number; long: boolean; children: ReactNode }) {
  const t = useTranslate()
  const [open, setOpen] = useState(false)
  return (
    <>
      <p className="kv-call-clamp" style={cssVars({ lines: long && !open ? lines : 'none' })}>
        {children}
      </p>
      {long && (
        <button type="button" className="kv-more" aria-expanded={open} onClick={() => setOpen(!open)}>
          {t(open ? 'live.handoff.less' : 'live.handoff.more')}
        </button>
      )}
    </>
  )
}
