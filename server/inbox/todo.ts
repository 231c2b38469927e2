import type { TodoItem, TodoList } from '@/core/api/inbox/todo'
import { Hook } from '../hooks'
import { type Call, inCompany } from '../http/route'
import { pairId } from '../ids'
import { newestFirst } from '../time'
import { approvalsFor } from './approval-views'

/** `key` stays the same for as long as the same thing waits, since the person's marks hang on it. */
export type TodoEntry = Pick<TodoItem, 'key' | 'kind' | 'title' | 'createdAt'> & Partial<Omit<TodoItem, 'read'>>

/** One function a kind: what of it waits for the caller now. */
export const todoSources = new Hook<(call: Call) => TodoEntry[]>()

export const todoMarkId = ({ member }: Call, key: string) => pairId(member.id, key)

/** The list and its badge both come from here. */
export function todosOf(call: Call): TodoItem[] {
  const blank = { detail: null, dismissable: false, agent: null, workItem: null, ref: {} }
  const items = todoSources
    .run(call)
    .flat()
    .flatMap((entry) => {
      const mark = call.db.todoMarks.get(todoMarkId(call, entry.key))
      return mark?.state === 'dismissed' && entry.dismissable ? [] : { ...blank, ...entry, read: Boolean(mark) }
    })
  return newestFirst(items, ({ createdAt }) => createdAt)
}

export const approvalTodos = (call: Call) =>
  approvalsFor(call)
    .filter(({ canDecide }) => canDecide)
    .map(
      ({ id, summary, createdAt, agent, workItem, adminOnly }): TodoEntry => ({
        key: pairId('approval', id),
        kind: 'approval',
        title: summary.split('\n')[0] ?? '',
        createdAt,
        agent: agent && { id: agent.id, name: agent.name },
        workItem,
        ref: { adminOnly: Number(adminOnly) },
      }),
    )

export const todoRoutes = [
  inCompany('GET /kovra/todo/count', (call): Pick<TodoList, 'badge'> => ({ badge: todosOf(call).length })),
]
