import type { MemoryList, MemoryViews } from '@/core/api/employees/memories'
import { MEMORY_EDIT_LIMIT } from '@/core/rules/employees/memory-text'
import { fieldsOf } from '@/core/rules/values'
import { requireFlag } from '../../company/flags'
import { nameOf } from '../../company/participants'
import { maySeeProject } from '../../company/project-access'
import { isManager } from '../../http/membership'
import { conflict, forbidden, found } from '../../http/refusal'
import { asManager, type Call, inCompany } from '../../http/route'
import { newestFirst, now } from '../../time'
import {
  auditPrivateMemories,
  MEMORY_ACTIONS,
  MEMORY_INDEX_PATH,
  memoriesOf,
  memoryHealthOf,
  reachMemory,
  toMemoryItem,
} from '../memories'
import type { EmployeeRecord, MemoryRecord } from '../records'
import { namedEmployee, usableEmployee } from './named'

const MEMORIES_LISTED = 500
const VIEWS_LISTED = 200

/** A member sees what comes from their own conversations and projects. The index names everything, so it is not theirs. */
function sees(call: Call, { path, privateOf, about, conversationId, projectId }: MemoryRecord): boolean {
  if (isManager(call.member)) return true
  if (privateOf) return privateOf === call.user.id
  if (about === call.user.id) return true
  const wasThere = !conversationId || Boolean(call.db.conversations.get(conversationId)?.members.includes(call.user.id))
  return path !== MEMORY_INDEX_PATH && wasThere && maySeeProject(call, projectId)
}

const itemFor = (call: Call, memory: MemoryRecord) =>
  toMemoryItem(call, memory, { id: call.user.id, mayChange: isManager(call.member) })

function memoryToChange(
  call: Call,
  employee: EmployeeRecord,
  path: string | undefined,
  right: 'canEdit' | 'canDelete',
): MemoryRecord {
  const memory = found(
    memoriesOf(call, employee).find((each) => each.path === path && sees(call, each)),
    'Memory',
  )
  if (!itemFor(call, memory)[right]) throw forbidden('You cannot change this memory')
  return memory
}

function consoleEmployee(call: Call): EmployeeRecord {
  const employee = usableEmployee(call)
  requireFlag(call, call.company.id, 'kovra_memory_console')
  return employee
}

export const memoryRoutes = [
  inCompany('GET /kovra/agents/:id/memories', (call): MemoryList => {
    const employee = consoleEmployee(call)
    const computer = reachMemory(call, employee)
    const all = memoriesOf(call, employee)
    const visible = newestFirst(
      all.filter((memory) => sees(call, memory)),
      (memory) => memory.updatedAt,
    )
    const listed = visible
      .slice(0, MEMORIES_LISTED)
      .sort((a, b) => Number(b.pinned ?? false) - Number(a.pinned ?? false))
    auditPrivateMemories(call, call.user.id, 'viewed', listed)
    return {
      items: listed.map((memory) => itemFor(call, memory)),
      location: computer ? 'computer' : 'server',
      computerName: computer?.name,
      health: memoryHealthOf(call, employee),
      hidden: all.length - visible.length,
      truncated: visible.length > listed.length,
    }
  }),

  inCompany('PATCH /kovra/agents/:id/memories', (call) => {
    const { body, db, user } = call
    const employee = consoleEmployee(call)
    const memory = memoryToChange(call, employee, body.text('path'), 'canEdit')
    const onComputer = reachMemory(call, employee)
    if (onComputer && body.has('pinned')) throw conflict('A memory on a computer cannot be pinned', 'not_supported')
    db.memories.update(
      memory,
      body.has('pinned')
        ? { pinned: body.flag('pinned') }
        : { body: body.text('body', MEMORY_EDIT_LIMIT), editedBy: user.id, updatedAt: now() },
    )
    auditPrivateMemories(call, user.id, 'edited', [memory])
  }),

  // Needs neither the flag nor the use of the employee: anyone may have it forget what is about them.
  inCompany('DELETE /kovra/agents/:id/memories', (call) => {
    const employee = namedEmployee(call)
    const memory = memoryToChange(call, employee, call.query('path'), 'canDelete')
    reachMemory(call, employee)
    call.db.memories.remove(memory)
    auditPrivateMemories(call, call.user.id, 'deleted', [memory])
  }),

  asManager('POST /kovra/agents/:id/memories/clear-attention', (call) => {
    const employee = consoleEmployee(call)
    call.db.employees.update(employee, { memory: { ...employee.memory, needsAttention: undefined } })
  }),

  inCompany('GET /kovra/me/memory-views', (call): MemoryViews => {
    const agentId = call.query('agentId')
    const views = call.db.audit.by('company', call.company.id).flatMap(({ kind, actorId, detail, at }) => {
      const action = MEMORY_ACTIONS.find((each) => kind === `private_memory_${each}`)
      const about = fieldsOf(detail)
      const isMine = about.ownerId === call.user.id && (!agentId || about.agentId === agentId)
      return action && actorId && isMine ? { action, viewerId: actorId, viewerName: nameOf(call, actorId), at } : []
    })
    return { items: views.reverse().slice(0, VIEWS_LISTED), truncated: views.length > VIEWS_LISTED }
  }),
]
