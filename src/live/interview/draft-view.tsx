import type { ReactNode } from 'react'
import type { NoteSource, RequirementDraft } from '@/core/api/live/interviews'
import { useTranslate } from '@/core/i18n'
import { NOTE_KINDS } from '@/core/rules/live/notes'
import { NOTE_KIND_KEYS } from '../interview-notes'
import { NotesSection, NoteText } from './note-text'

export function RequirementDraftView({ draft }: { draft: RequirementDraft }) {
  const t = useTranslate()
  const items = (lines: ReactNode[]) => lines.map((line, index) => <li key={index}>{line}</li>)
  const linesOf = (source?: NoteSource) =>
    Array.isArray(source) &&
    source.length > 0 && <small>{t('live.draft.read.source', { seqs: source.join('、') })}</small>

  return (
    <article className="kv-draft-text">
      <h3>{draft.title || t('live.card.draft')}</h3>
      {draft.summary && <p>{draft.summary}</p>}
      {draft.flow.length > 0 && (
        <NotesSection label={t('live.notes.flow')}>
          <ol>{items(draft.flow)}</ol>
        </NotesSection>
      )}
      {NOTE_KINDS.filter((kind) => draft[kind].length > 0).map((kind) => (
        <NotesSection key={kind} label={t(NOTE_KIND_KEYS[kind])}>
          <ul>
            {draft[kind].map((note, index) => (
              <li key={index}>
                <NoteText note={note} />
                {'source' in note && linesOf(note.source)}
              </li>
            ))}
          </ul>
        </NotesSection>
      ))}
      <NotesSection label={t('live.draft.read.acceptance')}>
        {draft.acceptance.length === 0 && <p>{t('live.draft.read.noAcceptance')}</p>}
        <ol>
          {draft.acceptance.map(({ given, when, then }, index) => (
            <li key={index}>
              <i>{t('live.draft.read.given')}</i> {given}，<i>{t('live.draft.read.when')}</i> {when}，
              <i>{t('live.draft.read.then')}</i> {then}
            </li>
          ))}
        </ol>
      </NotesSection>
    </article>
  )
}
