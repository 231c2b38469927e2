// How a note reads, on the card and in the draft.
import type { ReactNode } from 'react'
import type { NoteKind, NoteSource, NoteTexts } from '@/core/api/live/interviews'
import { useTranslate } from '@/core/i18n'
import { isOwnerKnown } from '@/core/rules/live/notes'
import { Badge } from '@/ui/badge'
import './notes.css'

export function NoteText({ note }: { note: NoteTexts[NoteKind] & { source?: NoteSource } }) {
  const t = useTranslate()
  return (
    <>
      {'text' in note && note.text}
      {'when' in note && (
        <>
          <i>{t('live.notes.when')}</i> {note.when}，<i>{t('live.notes.then')}</i> {note.then}
        </>
      )}
      {'question' in note && (
        <>
          {note.question}
          <Badge compact tone={isOwnerKnown(note.owner) ? 'amber' : 'gray'}>
            {isOwnerKnown(note.owner) ? t('live.notes.owner', { owner: note.owner }) : t('live.notes.noOwner')}
          </Badge>
        </>
      )}
      {typeof note.source === 'string' && (
        <Badge compact tone="gray">
          {t(note.source === 'manual' ? 'live.notes.manual' : 'live.notes.previous')}
        </Badge>
      )}
    </>
  )
}

interface SectionProps {
  label: string
  count?: number
  /** Stands at the heading's far end. */
  end?: ReactNode
  children: ReactNode
}

export function NotesSection({ label, count, end, children }: SectionProps) {
  return (
    <section className="kv-notes-group" aria-label={label}>
      <header>
        <h3>{label}</h3>
        {count}
        {end}
      </header>
      {children}
    </section>
  )
}
