// The to-do list: what waits for a person, and how each kind of it shows.
import type { TodoItem, TodoKind } from '../../api/inbox/todo'
import { BUDGET_SCOPES } from '../billing/budgets'
import type { Tone } from '../tone'
import { oneOf, stringOrEmpty } from '../values'

/** In the order of the list's tabs. */
export const TODO_KIND_TONES: Record<TodoKind, Tone> = {
  approval: 'amber',
  question: 'blue',
  web_login: 'blue',
  handoff: 'blue',
  knowledge: 'purple',
  budget_alert: 'red',
  work_dirs_alert: 'red',
  computer_offline: 'red',
  wechat_attention: 'red',
  credential_missing: 'amber',
}

export const TODO_KINDS = Object.keys(TODO_KIND_TONES) as TodoKind[]
export const TODO_ALERT_KINDS: readonly TodoKind[] = ['work_dirs_alert', 'computer_offline', 'wechat_attention']
export const TODO_KINDS_WITHOUT_AGENT: readonly TodoKind[] = [...TODO_ALERT_KINDS, 'handoff', 'credential_missing']

export const TODO_OPEN_KEYS = {
  web_login: 'todo.open.webLogin',
  budget_alert: 'todo.open.alert',
  work_dirs_alert: 'todo.open.dirs',
  computer_offline: 'todo.open.computer',
  wechat_attention: 'todo.open.computer',
  handoff: 'todo.open.handoff',
  credential_missing: 'todo.open.credentialMissing',
} as const

export const TODO_REFRESH_EVENTS = ['message.new', 'board.changed', 'knowledge_review.updated'] as const

export const todoKindKey = (kind: TodoKind) => `todo.kind.${kind}` as const

/** What a budget alert is about. */
export const todoScope = ({ ref }: TodoItem) => ({
  key: `todo.scope.${oneOf(BUDGET_SCOPES, ref.scopeType, 'company')}` as const,
  name: stringOrEmpty(ref.scopeName),
})

export const filterTodoByKind = (items: readonly TodoItem[], kind: TodoKind | 'all') =>
  items.filter((item) => kind === 'all' || item.kind === kind)
