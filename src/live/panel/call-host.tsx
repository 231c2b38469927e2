import { useEffect, useRef, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { joinClassNames } from '@/ui/class-names'
import { IconPhone } from '@/ui/icons'
import { Layer } from '@/ui/layers/layer'
import { focusedElement, refocus } from '@/ui/layers/return-focus'
import { type LiveCallStoreSession, useLiveCall } from '../call/store'
import { LiveCallView } from './call-view'
import { LiveCallStageCard } from './stage-card'
import { useKeyboardAwareScroll } from './use-keyboard-aware-scroll'
import './panel.css'

/** The call over its own conversation; over any other, the way back to it. */
export function LiveMiniBar({ conversationId }: { conversationId: string }) {
  const session = useLiveCall((store) => store.session)
  if (!session) return null
  if (session.conversationId === conversationId) return <LiveCallPanel session={session} mobile={false} />
  return <WayBack name={session.agentName} />
}

/** The call over everything, or the way back to it over what the person opened. */
export function MobileLiveCallOverlay() {
  const session = useLiveCall((store) => store.session)
  if (!session) return null
  if (session.aside) return <WayBack name={session.agentName} />
  return (
    <Layer modal>
      <LiveCallPanel session={session} mobile />
    </Layer>
  )
}

function WayBack({ name }: { name: string }) {
  const t = useTranslate()
  return (
    <button type="button" className="kv-toast kv-call-pill" onClick={useLiveCall.getState().comeBack}>
      <IconPhone />
      <b className="kv-cut">{t('live.miniBar', { name })}</b> · {t('live.rejoin')}
    </button>
  )
}

function LiveCallPanel({ session, mobile }: { session: LiveCallStoreSession; mobile: boolean }) {
  const t = useTranslate()
  const panel = useRef<HTMLElement>(null)
  const { stage, controller } = session
  const [opener] = useState(focusedElement)
  const isTyping = useRef(false)
  useKeyboardAwareScroll(panel, mobile)
  // A new stage takes away the button that had the focus.
  useEffect(() => void (stage && panel.current?.focus({ preventScroll: true })), [stage])
  useEffect(
    () => () => {
      // A call may end in mid-sentence, and the next space would then press the call button.
      if (document.activeElement === document.body && !isTyping.current) refocus([opener])
    },
    [opener],
  )

  return (
    <section
      ref={panel}
      tabIndex={-1}
      onFocus={({ target }) => {
        isTyping.current = target.matches('input, textarea')
      }}
      aria-label={t('live.panelLabel', { name: session.agentName })}
      className={joinClassNames('kv-sheet kv-call', mobile && 'kovra-shell kv-call-phone')}
    >
      {stage === 'call' && controller ? (
        <LiveCallView session={session} controller={controller} mobile={mobile} />
      ) : (
        <LiveCallStageCard session={session} mobile={mobile} />
      )}
    </section>
  )
}
