import { useCallback } from 'react'
import { type BaseTranslate, translate, useBaseTranslate } from '../i18n'
import { keyOfCode, lookUp } from '../rules/values'

/** The columns that a new board comes with; one that a person named shows as it is. */
const BOARD_COLUMN_TITLE_KEYS = {
  Todo: 'boards.col.todo',
  Doing: 'boards.col.doing',
  Done: 'boards.col.done',
} as const

export function boardColumnTitle(title: string, t: BaseTranslate): string {
  const key = lookUp(BOARD_COLUMN_TITLE_KEYS, title)
  return key ? t(key) : title
}

export function useBoardColumnTitle(): (title: string) => string {
  const t = useBaseTranslate()
  return useCallback((title) => boardColumnTitle(title, t), [t])
}

const calendarStatusKey = (status: string) =>
  keyOfCode('calendarStatus.', ['active', 'paused', 'done', 'cancelled'] as const, status)

export function calendarStatusLabel(status: string, t = translate): string {
  const key = calendarStatusKey(status)
  return key ? t(key) : status
}
