import { useTranslate } from '@/core/i18n'
import type { LiveCallStoreSession } from '../call/store'
import { InterviewNotesPanel } from '../interview/notes-panel'
import { type NotesActions, plainNotesView } from '../notes-editor'
import { useCallTimeFormatter } from '../records/call-words'
import type { LiveCallSnapshot } from '../session/snapshot'

interface AsideProps {
  session: LiveCallStoreSession
  snapshot: LiveCallSnapshot
  actions: NotesActions
  narrow: boolean
}

export function LiveNotesAside({ session: { agentName, choice }, snapshot, actions, narrow }: AsideProps) {
  const t = useTranslate()
  const when = useCallTimeFormatter()(choice?.resumeEndedAt)
  const { phase, call, agent, hangingUp } = snapshot
  const view = snapshot.scene ?? plainNotesView(null)
  return (
    <aside className="kv-call-notes" aria-label={t('live.notes.title')}>
      <header>
        <h2>{t('live.notes.title')}</h2>
        {view.state?.pack.label}
        {narrow && phase === 'live' && <small>{`${agentName} · ${t(`live.state.${agent.state}`)}`}</small>}
        {(choice?.resumeFrom || call?.resumedFrom) && (
          <p>{when ? t('live.resume.cardLine', { when }) : t('live.resume.cardLineNoTime')}</p>
        )}
      </header>
      <div>
        <InterviewNotesPanel
          view={view}
          actions={phase === 'ended' || hangingUp ? null : actions}
          hostFailed={view.state?.host === 'failed'}
          alwaysShowAdd={narrow}
        />
      </div>
    </aside>
  )
}
