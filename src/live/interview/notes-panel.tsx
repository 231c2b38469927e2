import { useRef, useState } from 'react'
import type { InterviewState, NoteKind } from '@/core/api/live/interviews'
import { type Translate, useTranslate } from '@/core/i18n'
import { isNoteKindFull, NOTE_KINDS, notesProgress, todoProbes } from '@/core/rules/live/notes'
import { Button, IconButton } from '@/ui/button'
import { joinClassNames } from '@/ui/class-names'
import { IconCheck, IconClose, IconPlus, IconTrash } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { Fold } from '@/ui/page/fold'
import { ProgressBar } from '@/ui/progress-bar'
import { refocusLater } from '../editor-keys'
import { emptyNoteItem, NOTE_KIND_KEYS, noteItemText } from '../interview-notes'
import { findNote, type Note, type NoteFields, noteEditFields, notesOf, sameNoteFields } from '../note-edits'
import type { InterviewNotesView, NotesActions, NotesConflict } from '../notes-editor'
import { NoteEditor } from './note-editor'
import { NotesSection, NoteText } from './note-text'
import { InterviewTopicRow } from './topic-row'
import { useFreshHighlight } from './use-highlight'

interface PanelProps {
  view: InterviewNotesView
  /** None where the notes are only read. */
  actions: NotesActions | null
  /** Off once the call is over. */
  showProgress?: boolean
  hostFailed?: boolean
  emptyText?: string
  alwaysShowAdd?: boolean
}

interface OpenEditor {
  /** None for a new note. */
  id: string | null
  initial: NoteFields
  /** Of the conflict that opened it, if one did. */
  seq?: number
}

export function InterviewNotesPanel(props: PanelProps) {
  const t = useTranslate()
  const { view, actions, showProgress = true, hostFailed, emptyText = t('live.notes.empty'), alwaysShowAdd } = props
  const { state, conflict, undo } = view
  const panel = useRef<HTMLDivElement>(null)
  const [editor, setEditor] = useState<OpenEditor | null>(null)
  const [reopened, setReopened] = useState(0)
  const touching = useFreshHighlight(panel, view.fresh, editor !== null)
  if (actions && conflict?.fields && conflict.seq !== reopened) {
    setReopened(conflict.seq)
    setEditor({ id: conflict.id, initial: conflict.fields, seq: conflict.seq })
  }

  function close({ id, initial: { kind } }: OpenEditor) {
    const place = (key: string) => panel.current?.querySelector<HTMLElement>(`[data-stop="${CSS.escape(key)}"]`)
    setEditor(null)
    refocusLater(() => place(`${kind}:${id}`) ?? place(kind))
  }

  function groupOf(state: InterviewState, kind: NoteKind) {
    const open = actions && editor?.initial.kind === kind ? editor : null
    // A note that somebody deleted meanwhile is saved as a new one.
    const edited = open?.id ? findNote(state, kind, open.id) : undefined
    const id = edited?.id
    // Saving replaces the note as it is now. Where the editor didn't begin with that text, it stands above.
    const overtaken = open && edited && !sameNoteFields(noteEditFields(kind, edited), open.initial)
    // One key wherever it stands: notes that come and go around it take neither its text nor its caret.
    const editorRow = open && (
      <li key={`editor:${open.id}:${open.seq}`}>
        {overtaken && (
          <p className="kv-note-current">
            <NoteText note={edited} />
          </p>
        )}
        <NoteEditor
          initial={open.initial}
          retry={open.seq !== undefined}
          onCancel={() => close(open)}
          onSave={(fields) => {
            actions?.edit(id ? { op: 'update', id, fields } : { op: 'add', fields })
            close(open)
          }}
        />
      </li>
    )
    const rows = notesOf(state, kind).map((note) =>
      note.id === id ? (
        editorRow
      ) : (
        <NoteRow
          key={note.id}
          {...{ kind, note, actions }}
          pending={view.pendingIds.includes(note.id)}
          onEdit={() => setEditor({ id: note.id, initial: noteEditFields(kind, note) })}
        />
      ),
    )
    const full = isNoteKindFull(state, kind)
    const add = actions && (!open || id) && (
      <button
        type="button"
        className={joinClassNames('kv-more', !alwaysShowAdd && 'kv-notes-add')}
        data-stop={kind}
        disabled={full}
        onClick={() => setEditor({ id: null, initial: { kind, ...emptyNoteItem(kind) } as NoteFields })}
      >
        <IconPlus />
        {t(full ? 'live.notes.addFull' : 'live.notes.add')}
      </button>
    )
    return (
      <NotesSection key={kind} label={t(NOTE_KIND_KEYS[kind])} count={rows.length} end={add}>
        <ul>{id ? rows : [...rows, editorRow]}</ul>
      </NotesSection>
    )
  }

  const empty = <p className="kv-notes-empty">{emptyText}</p>
  return (
    <div ref={panel} className="kv-notes" {...touching}>
      {hostFailed && <NotesHostFailedNote />}
      {!state && empty}
      {state && (
        <>
          <InterviewTopicRow
            {...{ state, actions }}
            pending={view.topicPending}
            live={showProgress}
            retry={conflict?.topic === undefined ? null : conflict}
          />
          {conflict && <NotesConflictNotice conflict={conflict} onDismiss={actions?.dismissConflict} />}
          {[state.flow, state.rules, state.exceptions, state.open].flat().length === 0 && empty}
          {state.flow.length > 0 && (
            <NotesSection label={t('live.notes.flow')} count={state.flow.length}>
              <ol>
                {state.flow.map((step, index) => (
                  <li key={index} data-note={`flow:${index}`}>
                    {step}
                  </li>
                ))}
              </ol>
            </NotesSection>
          )}
          {NOTE_KINDS.map((kind) => groupOf(state, kind))}
          {showProgress && <Progress state={state} />}
          {showProgress && <ProbeList probes={todoProbes(state)} actions={actions} />}
        </>
      )}
      <div role="status" className="kv-notes-undo">
        {undo && actions && (
          <p className="kv-toast">
            <span className="kv-cut">{t('live.notes.deleted', { label: undo.label })}</span>
            <Button size="small" onClick={() => actions.undo(undo.token)}>
              {t('live.notes.undo')}
            </Button>
          </p>
        )}
      </div>
    </div>
  )
}

export function NotesHostFailedNote() {
  const t = useTranslate()
  return <InfoNote tone="warn">{t('live.notes.hostFailed')}</InfoNote>
}

function conflictKey({ reason, op, code }: NotesConflict) {
  if (reason === 'invalid') return 'live.notes.invalid'
  if (reason === 'stale') return op === 'remove' ? 'live.notes.staleRemove' : 'live.notes.stale'
  if (op === 'remove') return 'live.notes.failedRemove'
  return code === 'offline' ? 'live.notes.offline' : 'live.notes.failed'
}

function NotesConflictNotice({ conflict, onDismiss }: { conflict: NotesConflict; onDismiss?(): void }) {
  const t = useTranslate()
  return (
    <InfoNote tone="warn" role="status" className="kv-notes-conflict">
      <span>{t(conflictKey(conflict))}</span>
      {onDismiss && (
        // The editor keeps the focus: leaving it would send its text again.
        <Button size="small" onMouseDown={(event) => event.preventDefault()} onClick={onDismiss}>
          {t('live.notes.dismiss')}
        </Button>
      )}
    </InfoNote>
  )
}

function tooltipOf(t: Translate, note: Note): string {
  const source = 'source' in note ? note.source : []
  if (source === 'manual') return t('live.notes.manualTitle')
  if (source === 'previous') return t('live.notes.previousTitle')
  return source.length > 0 ? t('live.notes.autoTitle', { seqs: source.join('、') }) : t('live.notes.autoTitlePlain')
}

interface RowProps {
  kind: NoteKind
  note: Note
  pending: boolean
  actions: NotesActions | null
  onEdit(): void
}

function NoteRow({ kind, note, pending, actions, onEdit }: RowProps) {
  const t = useTranslate()
  const [key, label] = [`${kind}:${note.id}`, noteItemText(kind, note)]
  return (
    <li
      className="kv-noted"
      data-note={key}
      data-pending={pending || undefined}
      data-manual={('source' in note && note.source === 'manual') || undefined}
    >
      {actions ? (
        <button
          type="button"
          data-stop={key}
          title={pending ? t('live.notes.saving') : tooltipOf(t, note)}
          aria-label={`${t('live.notes.edit')}：${label}`}
          onClick={onEdit}
        >
          <NoteText note={note} />
        </button>
      ) : (
        <p>
          <NoteText note={note} />
        </p>
      )}
      {actions && !pending && (
        <IconButton
          className="kv-on-hover"
          label={`${t('live.notes.delete')}：${label}`}
          title={t('live.notes.delete')}
          onClick={({ currentTarget }) => {
            const panel = currentTarget.closest('.kv-notes')
            actions.remove(kind, note.id)
            refocusLater(() => panel?.querySelector<HTMLElement>('.kv-notes-undo button'))
          }}
        >
          <IconTrash />
        </IconButton>
      )}
    </li>
  )
}

function Progress({ state }: { state: InterviewState }) {
  const t = useTranslate()
  const { covered, total, done } = notesProgress(state)
  if (total === 0) return null
  const asked = <span>{t('live.notes.progress', { covered, total })}</span>
  return (
    <NotesSection label={t('live.notes.todo')} count={state.todo.length} end={asked}>
      <p className="kv-notes-todo">
        {done && <IconCheck />}
        {done ? t('live.notes.allAsked') : state.todo.map((topic) => <span key={topic}>{topic}</span>)}
      </p>
      <ProgressBar percent={Math.round((covered / total) * 100)} />
    </NotesSection>
  )
}

function ProbeList({ probes, actions }: { probes: InterviewState['probes']; actions: NotesActions | null }) {
  const t = useTranslate()
  if (probes.length === 0) return null
  return (
    <Fold summary={t('live.notes.probes', { n: probes.length })}>
      <p className="kv-hint">{t('live.notes.probesHint')}</p>
      <ul>
        {probes.map(({ id, text }) => (
          <li key={id} className="kv-noted">
            <p>{text}</p>
            {actions && (
              <IconButton
                label={`${t('live.notes.probeDrop')}：${text}`}
                title={t('live.notes.probeDrop')}
                onClick={() => actions.dropProbe(id)}
              >
                <IconClose />
              </IconButton>
            )}
          </li>
        ))}
      </ul>
    </Fold>
  )
}
