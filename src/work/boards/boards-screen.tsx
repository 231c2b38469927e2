import { useBaseTranslate } from '@/core/i18n'
import { useBoards } from '@/core/stores/boards'
import { IconButton } from '@/ui/button'
import { cssVars } from '@/ui/css-vars'
import { Checkbox } from '@/ui/forms/toggle'
import { IconColumns, IconPlus } from '@/ui/icons'
import { type PaneWidth, ResizeHandle, usePaneWidth } from '@/ui/resize-handle'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { BoardView } from './board-view'
import { InlineInput, useInlineEdit } from './inline-edit'
import { LoadedBoard } from './loaded-board'
import { useBoardList } from './use-board'

export function BoardsScreen() {
  const t = useBaseTranslate()
  const { list, loading, selectedId, error, retry } = useBoardList()
  const pane = usePaneWidth('sidebar:boards', 280, { min: 220, max: 480 })
  const placeholder = error ? (
    <LoadFailed error={error} onRetry={retry} />
  ) : (
    <EmptyState icon={<IconColumns />}>{t(list.length || loading ? 'boards.pickOne' : 'boards.emptyCta')}</EmptyState>
  )
  return (
    <div className="kv-split" style={cssVars({ list: `${pane.width}px` })}>
      <BoardsSidebar pane={pane} isEmpty={!list.length && !loading && !error} />
      {selectedId ? (
        <LoadedBoard key={selectedId} boardId={selectedId} View={BoardView} />
      ) : (
        <div className="m-auto">{placeholder}</div>
      )}
    </div>
  )
}

function BoardsSidebar({ pane, isEmpty }: { pane: PaneWidth; isEmpty: boolean }) {
  const t = useBaseTranslate()
  const list = useBoards((boards) => boards.list)
  const selectedId = useBoards((boards) => boards.selectedId)
  const includeArchived = useBoards((boards) => boards.includeArchived)
  const isLoading = useBoards((boards) => boards.loadingList && boards.list.length === 0)
  const { createBoard, selectBoard, setIncludeArchived } = useBoards.getState()
  const naming = useInlineEdit(createBoard)

  return (
    <section className="kv-list" aria-label={t('boards.title')}>
      <header className="kv-pane-head">
        <h2>{t('boards.title')}</h2>
        <IconButton label={t('boards.newBoard')} onClick={() => naming.open()}>
          <IconPlus />
        </IconButton>
      </header>
      <Checkbox label={t('project.showArchived')} checked={includeArchived} onCheckedChange={setIncludeArchived} />
      <div className="kv-scroll">
        {naming.text !== null && <InlineInput edit={naming} label={t('boards.boardTitlePlaceholder')} />}
        {list.map(({ id, title, projectName, projectStatus }) => (
          <button
            key={id}
            type="button"
            className="kv-entry"
            aria-current={id === selectedId}
            onClick={() => selectBoard(id)}
          >
            <IconColumns />
            <span className="kv-row-main">
              <span className="kv-entry-title">
                <span className="kv-cut">{title}</span>
              </span>
              {projectName && (
                <span className="kv-row-meta kv-cut">
                  {projectName}
                  {projectStatus === 'archived' && ` · ${t('project.archivedLabel')}`}
                </span>
              )}
            </span>
          </button>
        ))}
        {isLoading && <Skeleton rows={4} />}
        {isEmpty && naming.text === null && <EmptyState>{t('boards.emptyHint')}</EmptyState>}
      </div>
      <ResizeHandle {...pane} />
    </section>
  )
}
