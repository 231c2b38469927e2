import { type RefObject, useState } from 'react'
import { localizeShortcut } from '@/core/device/shortcuts'
import { type Translate, useTranslate } from '@/core/i18n'
import { AI_CLI_NAMES, CLI_TOOL_BUTTONS } from '@/core/rules/computers/terminal-names'
import { Button, IconButton } from '@/ui/button'
import { SearchField } from '@/ui/forms/search-field'
import { IconPlus, IconRefresh, IconRobot, IconUser } from '@/ui/icons'
import { runKeyAction } from '@/ui/keyboard'
import { type Choice, FilterChips } from '@/ui/segments'
import { EmptyState } from '@/ui/states'
import { Light, Marked } from './marks'
import { NewSessionForm } from './new-session-form'
import type { TerminalPanel } from './panel'
import { FinishedRow, LocalSessionRow, RunningRow } from './session-rows'
import {
  cliLoginBadge,
  filterTerminalSessions,
  isArchived,
  isRunning,
  isWaiting,
  type SessionFilter,
  type TerminalSessionEntry,
} from './sessions'

const TOOL_LIGHTS = { ready: 'avail', unauth: 'waiting', missing: 'resting' } as const

function filtersFor(t: Translate, sessions: TerminalSessionEntry[]): Choice<SessionFilter>[] {
  const [waiting, archived] = [sessions.filter(isWaiting).length, sessions.filter(isArchived).length]
  return [
    { key: 'all', label: t('terminal.filter.all') },
    { key: 'running', label: t('terminal.filter.running') },
    {
      key: 'waiting',
      label: waiting ? (
        <b className="kv-text-amber">{t('terminal.filter.waitingN', { n: waiting })}</b>
      ) : (
        t('terminal.filter.waiting')
      ),
    },
    { key: 'agent', label: <Marked icon={IconRobot}>{t('terminal.filter.agent')}</Marked> },
    { key: 'human', label: <Marked icon={IconUser}>{t('terminal.filter.human')}</Marked> },
    ...(archived ? [{ key: 'archived', label: t('terminal.filter.archived', { n: archived }) } as const] : []),
  ]
}

interface SidebarProps {
  panel: TerminalPanel
  sessions: TerminalSessionEntry[]
  hidden: boolean
  searchField: RefObject<HTMLInputElement | null>
}

export function SessionSidebar({ panel, sessions, hidden, searchField }: SidebarProps) {
  const t = useTranslate()
  const { name, transcript, formOpen, clis } = panel.useStore()
  const [filter, setFilter] = useState<SessionFilter>('all')
  const [query, setQuery] = useState('')
  const listed = filterTerminalSessions(sessions, { filter, query })
  const running = listed.filter(isRunning)
  const finished = listed.filter((entry) => !isRunning(entry))

  function refresh() {
    panel.refreshList()
    panel.refreshGit()
  }

  return (
    <aside
      className="kv-ttys"
      aria-label={t('terminal.sessions')}
      hidden={hidden}
      // A double click on a tool would start a session, and its sign-in over it. A checkbox needs both clicks.
      onClickCapture={(event) =>
        event.detail > 1 && !(event.target instanceof HTMLInputElement) && event.stopPropagation()
      }
    >
      <header>
        <Button aria-expanded={formOpen} onClick={() => panel.set({ formOpen: !formOpen })}>
          <Marked icon={IconPlus}>{t('terminal.newSession')}</Marked>
        </Button>
        <IconButton label={t('desktop.terminalRefresh')} onClick={refresh}>
          <IconRefresh />
        </IconButton>
      </header>
      {formOpen && <NewSessionForm panel={panel} />}
      <SearchField
        ref={searchField}
        label={localizeShortcut(t(panel.host.compact ? 'terminal.searchCompact' : 'terminal.search'))}
        clearLabel={t('terminal.clearSearch')}
        value={query}
        onValueChange={setQuery}
        onKeyDown={(event) => {
          // An Escape that empties the field must not close the window too.
          if (event.key === 'Escape' && query) event.stopPropagation()
          runKeyAction(event, {
            Enter: () => listed[0] && panel.selectTerminalSession(listed[0]),
            Escape: () => setQuery(''),
          })
        }}
      />
      <FilterChips
        label={t('terminal.sessions')}
        choices={filtersFor(t, sessions)}
        value={filter}
        onChange={setFilter}
      />

      <div className="kv-scroll">
        {running.length > 0 && (
          <h3 className="kv-label-small">
            {t('terminal.running', { n: running.length })}
            <small>{t('terminal.runningHint')}</small>
          </h3>
        )}
        <ul>
          {running.map((entry) => (
            <RunningRow key={entry.name} panel={panel} entry={entry} selected={!transcript && entry.name === name} />
          ))}
        </ul>
        {finished.length > 0 && <FinishedHeading panel={panel} entries={finished} archive={filter === 'archived'} />}
        <ul>
          {finished.map((entry) => (
            <FinishedRow
              key={entry.name}
              panel={panel}
              entry={entry}
              selected={transcript?.entry.name === entry.name}
            />
          ))}
        </ul>
        {filter !== 'archived' && filter !== 'agent' && <LocalSessions panel={panel} />}
        {listed.length === 0 && <EmptyState>{t('terminal.noMatch')}</EmptyState>}
      </div>

      <footer>
        <h3 className="kv-label-small">
          {t('desktop.terminalCliTools')}
          <small>{t('terminal.toolsHint')}</small>
        </h3>
        <div>
          {CLI_TOOL_BUTTONS.map((cli) => {
            const { text, tone } = cliLoginBadge(clis.find(({ id }) => id === cli))
            return (
              <button key={cli} type="button" onClick={() => panel.startTool(cli)}>
                <Light tone={TOOL_LIGHTS[tone]} />
                {AI_CLI_NAMES[cli]} <small>{clis.length > 0 && text}</small>
              </button>
            )
          })}
        </div>
      </footer>
    </aside>
  )
}

function FinishedHeading({
  panel,
  entries,
  archive,
}: {
  panel: TerminalPanel
  entries: TerminalSessionEntry[]
  archive: boolean
}) {
  const t = useTranslate()
  const mayClear = !archive && panel.host.canControl
  return (
    <div className="kv-label-small">
      <h3 className="mr-auto">{t(archive ? 'terminal.archived' : 'terminal.recent', { n: entries.length })}</h3>
      {mayClear && entries.some(({ status }) => status === 'failed') && (
        <Button
          variant="ghost"
          size="small"
          title={t('terminal.clearFailedHint')}
          onClick={() => panel.clearFinished(true)}
        >
          {t('terminal.clearFailed')}
        </Button>
      )}
      {mayClear && (
        <Button
          variant="ghost"
          size="small"
          title={t('terminal.clearFinishedHint')}
          onClick={() => panel.clearFinished()}
        >
          {t('terminal.clearFinished')}
        </Button>
      )}
    </div>
  )
}

function LocalSessions({ panel }: { panel: TerminalPanel }) {
  const t = useTranslate()
  const sessions = panel.useStore(({ localSessions }) => localSessions)
  const [expanded, setExpanded] = useState(true)
  if (sessions.length === 0) return null
  return (
    <>
      <button
        type="button"
        className="kv-label-small w-full justify-between"
        aria-expanded={expanded}
        onClick={() => setExpanded(!expanded)}
      >
        {t('terminal.localSessions', { n: sessions.length })}
        <small>{t(expanded ? 'terminal.collapse' : 'terminal.expand')}</small>
      </button>
      <ul hidden={!expanded}>
        {sessions.map((session) => (
          <LocalSessionRow key={session.id} panel={panel} session={session} />
        ))}
      </ul>
    </>
  )
}
