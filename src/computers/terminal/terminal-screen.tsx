import { useEffect, useRef, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { Button, Spinner } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { APPROVAL_KEYS } from './input'
import type { TerminalPanel } from './panel'
import { isWaiting, type TerminalSessionEntry } from './sessions'
import { TerminalSurface } from './surface'
import { KeyRow, LineInput, ViewButtons } from './touch-aids'
import { Transcript } from './transcript'

function useSurface(panel: TerminalPanel, compact: boolean) {
  const element = useRef<HTMLDivElement>(null)
  const [surface, setSurface] = useState<TerminalSurface | null>(null)
  useEffect(() => {
    if (!element.current) return
    const made = new TerminalSurface(element.current, compact, panel)
    let isShown = true
    void made.ready.then(() => {
      if (!isShown) return
      setSurface(made)
      panel.show(made)
    })
    return () => {
      isShown = false
      panel.show(null)
      made.dispose()
    }
  }, [panel, compact])
  return { element, surface }
}

/** The live terminal, with what lies over it and, on a touch screen, below it. */
export function TerminalScreen({
  panel,
  sessions,
  current,
}: {
  panel: TerminalPanel
  sessions: TerminalSessionEntry[]
  current?: TerminalSessionEntry
}) {
  const t = useTranslate()
  const { compact = false } = panel.host
  const { connection, transcript, formOpen, tab } = panel.useStore()
  const { element, surface } = useSurface(panel, compact)
  const isLive = connection === 'open' && !transcript
  const typable = isLive && panel.mayType()
  const hasOwnAids = compact && surface && !surface.native

  const nativeVisible = isLive && !formOpen && tab === 'terminal'
  useEffect(() => surface?.native?.setVisible(nativeVisible), [surface, nativeVisible])

  // One that has just ended is known by its name alone, until the list says how it ended.
  const finished = sessions.find(({ name, status }) => name === transcript?.entry.name && status !== 'running')
  return (
    <>
      <div className="kv-tty-stage">
        <div ref={element} className="kv-tty-screen" inert={Boolean(transcript)} />
        {hasOwnAids && <ViewButtons surface={surface} hidden={!isLive} />}
        {transcript && <Transcript panel={panel} entry={finished ?? transcript.entry} log={transcript.log} />}
        {connection !== 'open' && !transcript?.log && <ConnectionNotice panel={panel} />}
      </div>
      {compact && typable && current && isWaiting(current) && (
        <KeyRow
          caption={t('terminal.confirmCaption')}
          keys={{ [t('terminal.confirmKey')]: '\r', ...APPROVAL_KEYS }}
          onType={panel.type}
        />
      )}
      {hasOwnAids && <LineInput hidden={!typable} onType={panel.type} />}
    </>
  )
}

function ConnectionNotice({ panel }: { panel: TerminalPanel }) {
  const t = useTranslate()
  const { connection, error } = panel.useStore()
  const { onFallbackDesktop } = panel.host
  return (
    <div className="kv-tty-notice" role="status" data-state={connection}>
      {connection === 'connecting' && (
        <>
          <Spinner />
          {t('desktop.terminalConnecting')}
        </>
      )}
      {connection === 'unavailable' && (
        <>
          {t('desktop.terminalUnavailable')}
          {onFallbackDesktop && <Button onClick={() => onFallbackDesktop()}>{t('terminal.toDesktop')}</Button>}
        </>
      )}
      {connection === 'closed' && (
        <>
          {t('desktop.terminalDisconnected')}
          {error && <FieldError>{error}</FieldError>}
          <Button variant="primary" onClick={() => panel.connect()}>
            {t('desktop.terminalReconnect')}
          </Button>
        </>
      )}
    </div>
  )
}
