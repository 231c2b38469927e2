import { useState } from 'react'
import { api } from '@/core/api'
import { useBoardColumnTitle } from '@/core/format/labels'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { pickListId } from '@/core/rules/option-lists'
import { defaultTodoColumnId } from '@/core/rules/work/boards'
import { useBoards } from '@/core/stores/boards'
import { FormField } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { LoadFailed } from '@/ui/states'

/** The board and the column that a new work item's card goes to. */
export function useCardPlace(wanted: boolean, presetBoardId?: string) {
  const boards = useBoards(({ list }) => list).filter(({ projectStatus }) => projectStatus !== 'archived')
  const { loading, error, reload } = useResource('boards', () => useBoards.getState().loadList())
  const [chosen, choose] = useState<{ boardId?: string; columnId?: string }>({ boardId: presetBoardId })
  const boardId = (wanted && pickListId(boards, chosen.boardId)) || ''
  const columns = useResource(boardId ? `wi-columns:${boardId}` : null, () => api.getBoard(boardId)).data?.columns ?? []
  const columnId = chosen.columnId ?? defaultTodoColumnId(columns)
  return { boards, loading, error, reload, boardId, columns, columnId, choose }
}

type CardPlace = ReturnType<typeof useCardPlace>

/** In the place of the boards, when there is none to choose. */
export function NoBoards({ place: { loading, error, reload }, text }: { place: CardPlace; text: string }) {
  if (loading) return null
  return error ? <LoadFailed error={error} onRetry={reload} /> : <p className="kv-hint">{text}</p>
}

export function CardPlaceFields({ place }: { place: CardPlace }) {
  const { boards, boardId, columns, columnId, choose } = place
  const t = useTranslate()
  const titleOf = useBoardColumnTitle()
  if (boards.length === 0) return <NoBoards place={place} text={t('wi.noBoards')} />
  const options = columns
    .toSorted((a, b) => a.position - b.position)
    .map(({ id, title }) => ({ value: id, label: titleOf(title) }))
  return (
    <div className="grid grid-cols-2 gap-3">
      <FormField label={t('wi.board')}>
        <Select
          value={boardId}
          options={boards.map(({ id, title }) => ({ value: id, label: title }))}
          onValueChange={(id) => choose({ boardId: id })}
        />
      </FormField>
      <FormField label={t('wi.column')}>
        <Select
          value={columnId ?? ''}
          options={options.length ? options : [{ value: '', label: t('wi.columnDefault') }]}
          onValueChange={(id) => choose({ boardId, columnId: id || undefined })}
        />
      </FormField>
    </div>
  )
}
