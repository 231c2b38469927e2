import type { LocalToolSession } from '@/core/api/computers/terminal-wire'
import { useTranslate } from '@/core/i18n'
import { AI_CLI_NAMES } from '@/core/rules/computers/terminal-names'
import { dotted } from '@/core/rules/lists'
import { Badge } from '@/ui/badge'
import { Button, IconButton } from '@/ui/button'
import { joinClassNames } from '@/ui/class-names'
import { IconArchive, IconBranch, IconClock, IconClose, IconPin, IconPlay, IconUndo } from '@/ui/icons'
import { ContextBar, Light, Marked, originIcon, StateBadge } from './marks'
import type { TerminalPanel } from './panel'
import { cliName, formatAgo, formatElapsed, isMain, isWaiting, type TerminalSessionEntry } from './sessions'

interface RowProps {
  panel: TerminalPanel
  entry: TerminalSessionEntry
  selected: boolean
}

function Title({ entry }: Pick<RowProps, 'entry'>) {
  const t = useTranslate()
  return (
    <>
      {entry.pinned && (
        <span role="img" aria-label={t('terminal.pinned')} title={t('terminal.pinned')}>
          <Marked icon={IconPin} />
        </span>
      )}
      <b className="kv-cut">{entry.title}</b>
    </>
  )
}

function Origin({ entry, times }: Pick<RowProps, 'entry'> & { times: string[] }) {
  const t = useTranslate()
  const facts = [t(entry.origin === 'agent' ? 'terminal.byEmployee' : 'terminal.byMe'), cliName(entry.cli), ...times]
  return (
    <span className="kv-row-meta kv-cut">
      <Marked icon={originIcon(entry.origin)}>{dotted(...facts)}</Marked>
    </span>
  )
}

export function RunningRow({ panel, entry, selected }: RowProps) {
  const t = useTranslate()
  const { controlling, canControl } = panel.host
  const { model, branch, contextPercent, contextLabel, quota5hLabel, lastLine } = entry
  const main = isMain(entry)
  return (
    <li className="kv-tty">
      <button
        type="button"
        className={joinClassNames('kv-entry', isWaiting(entry) && 'kv-waits')}
        aria-current={selected}
        onClick={() => panel.selectTerminalSession(entry)}
      >
        <span className="kv-entry-title">
          <Title entry={entry} />
          {!main && <StateBadge {...entry} />}
        </span>
        <Origin entry={entry} times={[formatElapsed(entry.createdAt, undefined, Date.now())]} />
        {(model || branch) && (
          <span className="kv-row-meta kv-session-facts">
            {model}
            {branch && <Marked icon={IconBranch}>{branch}</Marked>}
          </span>
        )}
        {contextPercent !== undefined && (
          <span className="kv-row-meta kv-session-facts">
            {t('terminal.contextUsed')} {contextLabel && `${contextLabel} · `}
            {contextPercent}%<ContextBar percent={contextPercent} />
          </span>
        )}
        {quota5hLabel && (
          <span className="kv-row-meta">
            <Marked icon={IconClock}>{quota5hLabel}</Marked>
          </span>
        )}
        {!main && lastLine && <code className="kv-last-line kv-cut">{lastLine}</code>}
      </button>
      {!main && (canControl || controlling) && (
        <div>
          {canControl && (
            <IconButton label={t(entry.pinned ? 'terminal.unpin' : 'terminal.pin')} onClick={() => panel.pin(entry)}>
              <IconPin />
            </IconButton>
          )}
          {(controlling || entry.origin === 'human') && (
            <IconButton label={t('terminal.end')} onClick={() => panel.end(entry.name)}>
              <IconClose />
            </IconButton>
          )}
        </div>
      )}
    </li>
  )
}

export function FinishedRow({ panel, entry, selected }: RowProps) {
  const t = useTranslate()
  const { status, createdAt, finishedAt, branch, archived } = entry
  const failed = status === 'failed'
  return (
    <li className="kv-tty">
      <button
        type="button"
        className="kv-entry"
        aria-current={selected}
        onClick={() => panel.selectTerminalSession(entry)}
      >
        <span className="kv-entry-title">
          <Title entry={entry} />
          <Badge tone={failed ? 'red' : 'green'} compact>
            {failed ? '✗' : '✓'}
          </Badge>
        </span>
        <Origin
          entry={entry}
          times={[formatElapsed(createdAt, finishedAt, Date.now(), true), formatAgo(finishedAt ?? createdAt)]}
        />
        {branch && (
          <span className="kv-row-meta kv-cut">
            <Marked icon={IconBranch}>{branch}</Marked>
          </span>
        )}
      </button>
      {panel.host.canControl && (
        <div>
          <IconButton label={t('terminal.resume')} onClick={() => panel.resume(entry)}>
            <IconPlay />
          </IconButton>
          <IconButton
            label={t(archived ? 'terminal.unarchive' : 'terminal.archive')}
            onClick={() => panel.archive(entry)}
          >
            {archived ? <IconUndo /> : <IconArchive />}
          </IconButton>
        </div>
      )}
    </li>
  )
}

export function LocalSessionRow({ panel, session }: { panel: TerminalPanel; session: LocalToolSession }) {
  const t = useTranslate()
  const { title, tool, workdir, updatedAt, isActive, canResumeInTerminal } = session
  const toolName = AI_CLI_NAMES[tool] ?? tool
  const folder = workdir?.split(/[\\/]/).findLast(Boolean)
  return (
    <li className="kv-row">
      <Light tone={isActive ? 'working' : 'resting'} live={isActive} />
      <span className="kv-row-main">
        <span className="kv-cut">{title}</span>
        <span className="kv-row-meta kv-cut">{dotted(toolName, folder, formatAgo(updatedAt))}</span>
      </span>
      {panel.host.canControl && (
        <Button
          size="small"
          title={t(canResumeInTerminal ? 'terminal.resumeLocalHint' : 'terminal.openAppHint', { tool: toolName })}
          onClick={() => panel.resumeLocal(session)}
        >
          {canResumeInTerminal ? <Marked icon={IconPlay}>{t('terminal.resumeLocal')}</Marked> : t('terminal.openApp')}
        </Button>
      )}
    </li>
  )
}
