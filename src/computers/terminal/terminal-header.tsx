import { useTranslate } from '@/core/i18n'
import { Button, IconButton } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { IconHidePanel } from '@/ui/icons'
import { changesLabel } from './changes-panel'
import type { TerminalLinkInfo } from './connection'
import { Marked } from './marks'
import type { TerminalPanel } from './panel'
import type { TerminalSessionEntry } from './sessions'

export type Panes = Record<'sessions' | 'changes', boolean>

interface HeaderProps {
  panel: TerminalPanel
  current: TerminalSessionEntry | undefined
  panes: Panes
  onToggle(pane: keyof Panes): void
}

export function TerminalHeader({ panel, current, panes, onToggle }: HeaderProps) {
  const t = useTranslate()
  const { connection, link, error, transcript, workdir, slotIsolated, git } = panel.useState()
  const { compact, canControl } = panel.host
  const shown = transcript ? undefined : current
  const { model, contextLabel, quota5hLabel, branch } = shown ?? {}
  const facts = compact
    ? [model, contextLabel]
    : [
        shown && (shown.origin === 'agent' ? t('terminal.startedByEmployee') : t('terminal.startedByPerson')),
        model,
        contextLabel && t('terminal.context', { label: contextLabel }),
        quota5hLabel && `⏱ ${quota5hLabel}`,
        branch && `🌿 ${branch}`,
        workdir && `${slotIsolated ? '🔒 ' : ''}${current?.workdir || workdir}`,
      ]

  return (
    <>
      <header>
        {!compact &&
          (panes.sessions ? (
            <IconButton label={t('terminal.hideSessions')} onClick={() => onToggle('sessions')}>
              <IconHidePanel />
            </IconButton>
          ) : (
            <Button
              size="small"
              variant="ghost"
              title={t('terminal.showSessions')}
              onClick={() => onToggle('sessions')}
            >
              <Marked>{t('terminal.sessionsButton')}</Marked>
            </Button>
          ))}
        {shown && <h2 className="kv-cut">{shown.title}</h2>}
        <div className="kv-tty-facts kv-hint">
          {facts.map(
            (fact, index) =>
              fact && (
                <span key={index}>
                  <Marked>{fact}</Marked>
                </span>
              ),
          )}
        </div>
        {connection === 'open' && link && <LinkBadge link={link} onRetry={() => panel.retryDirect()} />}
        {!panel.mayType() && canControl && (
          <Button size="small" onClick={() => panel.takeTerminalControl()}>
            {t('terminal.takeOver')}
          </Button>
        )}
        {!compact && (
          <Button size="small" variant="ghost" aria-expanded={panes.changes} onClick={() => onToggle('changes')}>
            {changesLabel(git)}
          </Button>
        )}
      </header>
      {!panel.mayType() && !canControl && <p className="kv-hint">{t('desktop.terminalReadOnly')}</p>}
      {error && connection !== 'closed' && <FieldError>{error}</FieldError>}
    </>
  )
}

function LinkBadge({ link, onRetry }: { link: TerminalLinkInfo; onRetry(): void }) {
  const t = useTranslate()
  if (link.kind === 'direct') {
    return (
      <span className="kv-hint tabular-nums" title={t('terminal.directHint')}>
        <Marked>{link.rttMs ? t('terminal.directMs', { ms: link.rttMs }) : t('terminal.direct')}</Marked>
      </span>
    )
  }
  return (
    <Button size="small" variant="ghost" title={t('terminal.relayHint')} onClick={onRetry}>
      <Marked>{t('terminal.relay')}</Marked>
    </Button>
  )
}
