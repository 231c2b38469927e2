import { localizeShortcut } from '@/core/device/shortcuts'
import { useTranslate } from '@/core/i18n'
import { Button, IconButton } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import {
  IconBranch,
  IconClock,
  type IconComponent,
  IconHidePanel,
  IconLock,
  IconMenu,
  IconRobot,
  IconUser,
} from '@/ui/icons'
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
  const { connection, link, error, transcript, workdir, slotIsolated, git } = panel.useStore()
  const { compact, canControl, busy } = panel.host
  const shown = transcript ? undefined : current
  const { model, contextLabel, quota5hLabel, branch } = shown ?? {}
  const facts: [text: string | undefined, icon?: IconComponent][] = compact
    ? [[model], [contextLabel]]
    : [
        shown?.origin === 'agent'
          ? [t('terminal.startedByEmployee'), IconRobot]
          : [shown && t('terminal.startedByPerson'), IconUser],
        [model],
        [contextLabel && t('terminal.context', { label: contextLabel })],
        [quota5hLabel, IconClock],
        [branch, IconBranch],
        [workdir && (current?.workdir || workdir), slotIsolated ? IconLock : undefined],
      ]

  return (
    <>
      <header>
        {!compact &&
          (panes.sessions ? (
            <IconButton label={localizeShortcut(t('terminal.hideSessions'))} onClick={() => onToggle('sessions')}>
              <IconHidePanel />
            </IconButton>
          ) : (
            <Button
              size="small"
              variant="ghost"
              title={localizeShortcut(t('terminal.showSessions'))}
              onClick={() => onToggle('sessions')}
            >
              <Marked icon={IconMenu}>{t('terminal.sessionsButton')}</Marked>
            </Button>
          ))}
        {shown && <h2 className="kv-cut">{shown.title}</h2>}
        <div className="kv-tty-facts kv-hint">
          {facts.map(
            ([text, icon], index) =>
              text && (
                <Marked key={index} icon={icon}>
                  {text}
                </Marked>
              ),
          )}
        </div>
        {connection === 'open' && link && <LinkBadge link={link} onRetry={() => panel.retryDirect()} />}
        {!panel.mayType() && canControl && (
          <Button size="small" busy={busy} onClick={() => panel.takeTerminalControl()}>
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
        {link.rttMs ? t('terminal.directMs', { ms: link.rttMs }) : t('terminal.direct')}
      </span>
    )
  }
  return (
    <Button size="small" variant="ghost" title={t('terminal.relayHint')} onClick={onRetry}>
      {t('terminal.relay')}
    </Button>
  )
}
