// What an employee looks up while a call runs.
import type { ToolActivity } from '@/core/api/live/call-wire'
import { fieldsOf, isOneOf, nonEmptyText, oneOf, stringOrEmpty } from '@/core/rules/values'

const TOOL_ACTIVITY_KINDS = ['knowledge', 'rule', 'messages', 'files', 'document', 'memory', 'connector'] as const
const TOOL_ACTIVITY_STATES = ['running', 'done', 'empty', 'failed'] as const
const ACTIVITY_LIST_MAX = 6

export function normalizeToolActivity(value: unknown): ToolActivity | null {
  const { kind, label, state, ...fields } = fieldsOf(value)
  const id = nonEmptyText(fields.id)
  if (!id || !isOneOf(TOOL_ACTIVITY_STATES, state)) return null
  return { id, kind: oneOf(TOOL_ACTIVITY_KINDS, kind, 'other'), label: stringOrEmpty(label).trim(), state }
}

/** A known item keeps its place; a new one may push the oldest out. */
export function upsertRecent<Item extends { id: string }>(
  list: readonly Item[],
  item: Item,
  limit = ACTIVITY_LIST_MAX,
): Item[] {
  const index = list.findIndex(({ id }) => id === item.id)
  return index >= 0 ? list.with(index, item) : [...list, item].slice(-limit)
}

export const currentRunningActivity = (list: readonly ToolActivity[]) =>
  list.findLast(({ state }) => state === 'running') ?? null
export const finishedActivities = (list: readonly ToolActivity[]) => list.filter(({ state }) => state !== 'running')

export const searchingState = ({ note }: { note: string | null }, running: ToolActivity | null) => ({
  searching: running !== null,
  note: running?.label || note,
})
