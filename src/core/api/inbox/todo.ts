import type { Iso, Named } from '../common'
import { get, post } from '../request'
import type { WorkItemRef } from './approvals'

export type TodoKind =
  | 'approval'
  | 'question'
  | 'web_login'
  | 'handoff'
  | 'knowledge'
  | 'budget_alert'
  | 'work_dirs_alert'
  | 'computer_offline'
  | 'wechat_attention'
  | 'credential_missing'

export type TodoSource =
  | 'approvals'
  | 'questions'
  | 'webLogins'
  | 'knowledge'
  | 'budgets'
  | 'workDirs'
  | 'computerOffline'
  | 'wechat'
  | 'handoffs'

export interface TodoItem {
  key: string
  kind: TodoKind
  read: boolean
  title: string
  detail: string | null
  createdAt: Iso
  dismissable: boolean
  agent: Named | null
  workItem: WorkItemRef | null
  /** Differs by `kind`; its switches are 1 and 0. */
  ref: Record<string, string | number | null>
}

export interface TodoList {
  items: TodoItem[]
  counts: Record<TodoKind, number>
  badge: number
  sources: Record<TodoSource, boolean>
}

export const todo = () => get<TodoList>('/kovra/todo')
export const todoCount = () => get<{ badge: number }>('/kovra/todo/count')
export const setTodoState = (key: string, state: 'read' | 'dismissed') => post('/kovra/todo/state', { key, state })
