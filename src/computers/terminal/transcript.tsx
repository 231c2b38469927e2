import { useEffect, useRef, useState } from 'react'
import type { SessionLog } from '@/core/api/computers/terminal-wire'
import { Button } from '@/ui/button'
import { Segments } from '@/ui/segments'
import { EmptyState } from '@/ui/states'
import { useCopy } from '@/ui/use-copy'
import { Marked, StateBadge } from './marks'
import type { TerminalPanel } from './panel'
import { parseSessionLog, prepareTranscriptAnsi, type TranscriptTurn } from './session-log'
import type { TerminalSessionEntry } from './sessions'
import { openWidget, TRANSCRIPT_THEME } from './widget'

const VIEWS = [
  { key: 'conversation', label: <Marked>💬 对话记录</Marked> },
  { key: 'terminal', label: <Marked>🖥️ 终端原样</Marked> },
] as const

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
  const close = () => panel.set({ transcript: null })
  return (
    <section className="kv-transcript" aria-label={entry.title}>
      <header>
        <StateBadge status={entry.status === 'failed' ? 'failed' : 'completed'} />
        <b className="kv-cut">{entry.title}</b>
        <span className="kv-hint">
          <Marked>{entry.origin === 'agent' ? '🤖 数字员工发起' : '👤 我发起'}</Marked>
        </span>
        <div className="kv-actions">
          {panel.host.canControl && (
            <Button size="small" variant="primary" onClick={() => panel.resume(entry)}>
              <Marked>▶ 继续此会话</Marked>
            </Button>
          )}
          <Button size="small" onClick={() => panel.createCliSession(entry.cli, entry.title)}>
            <Marked>+ 新开空白</Marked>
          </Button>
          <Button size="small" variant="ghost" onClick={close}>
            返回终端
          </Button>
        </div>
      </header>
      {log ? (
        <TerminalTranscriptView key={entry.name} {...log} compact={panel.host.compact} />
      ) : (
        <EmptyState>正在读取历史会话记录…</EmptyState>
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
  const turns = parseSessionLog(markdownContent)
  const hasOutput = ansiContent.trim() !== ''
  const [view, setView] = useState<'conversation' | 'terminal'>(turns.length > 0 ? 'conversation' : 'terminal')
  if (turns.length === 0 && !hasOutput) {
    return (
      <EmptyState>{content.trim() || '（该会话暂无输出记录；可点上方「▶ 继续此会话」恢复上下文继续对话）'}</EmptyState>
    )
  }
  return (
    <>
      {turns.length > 0 && hasOutput && <Segments label="记录" choices={VIEWS} value={view} onChange={setView} />}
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
  const { copied, copy } = useCopy(body)
  return (
    <li data-role={role}>
      <header>
        {role === 'other' ? heading || '输出' : <Marked>{role === 'user' ? '👤 提问' : '🤖 CLI 回复'}</Marked>}
        <Button size="small" variant="ghost" onClick={copy}>
          {copied ? '已复制' : '复制'}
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
