import { type ReactNode, useState } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { openWhenAnswered } from '@/core/navigation/place'
import { Slot } from '@/core/registry'
import { useResource } from '@/core/resource'
import { useApp } from '@/core/stores/app'
import { useBoards } from '@/core/stores/boards'
import { useDocuments } from '@/core/stores/documents'
import { toastFailure } from '@/core/stores/status-toast'
import { IconButton } from '@/ui/button'
import { IconCalendar, IconChevronRight, IconColumns, IconDocument, IconPlus } from '@/ui/icons'
import { RowText } from '@/ui/row-text'
import { Segments } from '@/ui/segments'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { useRequest } from '@/ui/use-request'
import { EventEditor } from '../calendar/editor/event-editor'
import { useByline } from './document-age'
import './pages.css'

const LIBRARY_SEGMENTS = {
  documents: { label: 'moblib.tabDocuments', Icon: IconDocument, create: 'docs.newDocument' },
  boards: { label: 'moblib.tabBoards', Icon: IconColumns, create: 'moblib.newBoard' },
  calendar: { label: 'moblib.tabCalendar', Icon: IconCalendar, create: 'moblib.newEvent' },
} as const

type Segment = keyof typeof LIBRARY_SEGMENTS

export function MobileLibrary() {
  const t = useBaseTranslate()
  const [segment, setSegment] = useState<Segment>('documents')
  const [planning, setPlanning] = useState(false)
  const { busy, run } = useRequest()

  async function create() {
    const { openDocumentPeek, openBoardPeek } = useApp.getState()
    if (segment === 'calendar') return setPlanning(true)
    const createBoard = () => useBoards.getState().createBoard(t('moblib.untitledBoard'))
    if (segment === 'boards') return openWhenAnswered(createBoard, openBoardPeek)
    const createDocument = () => useDocuments.getState().create({ title: t('docs.untitled') })
    return openWhenAnswered(createDocument, ({ id }) => openDocumentPeek(id))
  }

  const choices = Object.entries(LIBRARY_SEGMENTS).map(([key, { label, Icon }]) => ({
    key: key as Segment,
    label: (
      <>
        <Icon size={15} />
        {t(label)}
      </>
    ),
  }))

  return (
    <div className="kv-library">
      <header>
        <h2>{t('moblib.title')}</h2>
        <p className="kv-row-meta">{t('moblib.subtitle')}</p>
      </header>
      <Segments label={t('moblib.title')} choices={choices} value={segment} onChange={setSegment} />
      {segment === 'documents' && <MobileDocumentList />}
      {segment === 'boards' && <MobileBoardList />}
      {segment === 'calendar' && <Slot name="MobileCalendar" props={{}} />}
      <IconButton
        label={t(LIBRARY_SEGMENTS[segment].create)}
        busy={busy}
        onClick={() => run(() => create().catch(toastFailure))}
      >
        <IconPlus />
      </IconButton>
      {planning && <EventEditor onClose={() => setPlanning(false)} />}
    </div>
  )
}

function LibraryRow({ icon, title, meta, onOpen }: { icon: ReactNode; title: string; meta: string; onOpen(): void }) {
  return (
    <button type="button" className="kv-row" onClick={onOpen}>
      <span className="kv-tile kv-tone-blue">{icon}</span>
      <RowText title={title} meta={meta} />
      <IconChevronRight />
    </button>
  )
}

function MobileDocumentList() {
  const t = useBaseTranslate()
  const { list, loaded, load } = useDocuments((documents) => documents)
  const { error, reload } = useResource('documents', load)
  const byline = useByline()
  return (
    <div className="kv-scroll">
      {!loaded && (error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={6} />)}
      {loaded && list.length === 0 && <EmptyState icon={<IconDocument />}>{t('moblib.noDocuments')}</EmptyState>}
      {list.map((row) => (
        <LibraryRow
          key={row.id}
          icon={<IconDocument />}
          title={row.title || t('docs.untitled')}
          meta={byline(row)}
          onOpen={() => useApp.getState().openDocumentPeek(row.id)}
        />
      ))}
    </div>
  )
}

function MobileBoardList() {
  const t = useBaseTranslate()
  const list = useBoards((boards) => boards.list)
  const { loading, error, reload } = useResource('boards', useBoards.getState().loadList)
  const byline = useByline()
  return (
    <div className="kv-scroll">
      {list.length === 0 && loading && <Skeleton rows={4} />}
      {list.length === 0 && error && <LoadFailed error={error} onRetry={reload} />}
      {list.length === 0 && !loading && !error && (
        <EmptyState icon={<IconColumns />}>{t('moblib.noBoards')}</EmptyState>
      )}
      {list.map((row) => (
        <LibraryRow
          key={row.id}
          icon={<IconColumns />}
          title={row.title || t('moblib.untitledBoard')}
          meta={row.description || byline(row)}
          onOpen={() => useApp.getState().openBoardPeek(row.id, null)}
        />
      ))}
    </div>
  )
}
