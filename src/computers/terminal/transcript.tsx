import { useEffect, useRef, useState } from 'react'
import type { SessionLog } from '@/core/api/computers/terminal-wire'
import { useTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { IconMessage, IconMonitor, IconPlay, IconPlus, IconRobot, IconUser } from '@/ui/icons'
import { Segments } from '@/ui/segments'
import { EmptyState } from '@/ui/states'
import { useCopy } from '@/ui/use-copy'
import { Marked, originIcon, StateBadge } from './marks'
import type { TerminalPanel } from './panel'
import { parseSessionLog, prepareTranscriptAnsi, type TranscriptTurn } from './session-log'
import type { TerminalSessionEntry } from './sessions'
import { openWidget, TRANSCRIPT_THEME } from './widget'

const VIEW_ICONS = { conversation: IconMessage, terminal: IconMonitor }

/** A finished session, over the live terminal. */
export function Transcript({
  panel,
  entry,
  log,
}: {
  panel: TerminalPanel
  entry: TerminalSessionEntry
  log: SessionLog | null
}) {
  const t = useTranslate()
  const close = () => panel.set({ transcript: null })
  return (
    <section className="kv-transcript" aria-label={entry.title}>
      <header>
        <StateBadge status={entry.status === 'failed' ? 'failed' : 'completed'} />
        <b className="kv-cut">{entry.title}</b>
        <span className="kv-hint">
          <Marked icon={originIcon(entry.origin)}>
            {entry.origin === 'agent' ? t('terminal.log.byEmployee') : t('terminal.log.byMe')}
          </Marked>
        </span>
        <div className="kv-actions">
          {panel.host.canControl && (
            <Button size="small" variant="primary" onClick={() => panel.resume(entry)}>
              <Marked icon={IconPlay}>{t('terminal.log.resume')}</Marked>
            </Button>
          )}
          <Button size="small" onClick={() => panel.createCliSession(entry.cli, entry.title)}>
            <Marked icon={IconPlus}>{t('terminal.log.blank')}</Marked>
          </Button>
          <Button size="small" variant="ghost" onClick={close}>
            {t('terminal.log.back')}
          </Button>
        </div>
      </header>
      {log ? (
        <TerminalTranscriptView key={entry.name} {...log} compact={panel.host.compact} />
      ) : (
        <EmptyState>{t('terminal.log.loading')}</EmptyState>
      )}
    </section>
  )
}

function TerminalTranscriptView({
  content,
  ansiContent = content,
  markdownContent = '',
  compact,
}: SessionLog & { compact?: boolean }) {
  const t = useTranslate()
  const turns = parseSessionLog(markdownContent)
  const hasOutput = ansiContent.trim() !== ''
  const [view, setView] = useState<'conversation' | 'terminal'>(turns.length > 0 ? 'conversation' : 'terminal')
  if (turns.length === 0 && !hasOutput) {
    return <EmptyState>{content.trim() || t('terminal.log.empty')}</EmptyState>
  }
  return (
    <>
      {turns.length > 0 && hasOutput && (
        <Segments
          label={t('terminal.log.views')}
          choices={(['conversation', 'terminal'] as const).map((key) => ({
            key,
            label: <Marked icon={VIEW_ICONS[key]}>{t(`terminal.log.${key}`)}</Marked>,
          }))}
          value={view}
          onChange={setView}
        />
      )}
      {view === 'terminal' ? (
        <RawOutput output={ansiContent} compact={compact} />
      ) : (
        <ol className="kv-scroll">
          {turns.map((turn, index) => (
            <TurnCard key={index} {...turn} />
          ))}
        </ol>
      )}
    </>
  )
}

function TurnCard({ role, heading, body }: TranscriptTurn) {
  const t = useTranslate()
  const { copied, copy } = useCopy(body)
  return (
    <li data-role={role}>
      <header>
        {role === 'user' && <Marked icon={IconUser}>{t('terminal.log.question')}</Marked>}
        {role === 'assistant' && <Marked icon={IconRobot}>{t('terminal.log.answer')}</Marked>}
        {role === 'other' && (heading || t('terminal.log.output'))}
        <Button size="small" variant="ghost" onClick={copy}>
          {t(copied ? 'terminal.copied' : 'terminal.copy')}
        </Button>
      </header>
      <pre>{body}</pre>
    </li>
  )
}

function RawOutput({ output, compact }: { output: string; compact?: boolean }) {
  const element = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!element.current) return
    const options = {
      disableStdin: true,
      cursorInactiveStyle: 'none',
      scrollback: 10_000,
      theme: TRANSCRIPT_THEME,
    } as const
    const { terminal, dispose } = openWidget(element.current, { ...options, fontSize: compact ? 11.5 : 13 })
    terminal.attachCustomKeyEventHandler(({ key }) => key !== 'Tab' && key !== 'Escape')
    terminal.write(prepareTranscriptAnsi(output), () => terminal.scrollToBottom())
    return dispose
  }, [output, compact])
  return <div ref={element} className="kv-tty-screen" />
}
