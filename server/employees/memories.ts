import type { MemoryHealth, MemoryItem } from '@/core/api/employees/memories'
import { beijingDate } from '@/core/rules/billing/beijing-days'
import { MEMORY_EDIT_LIMIT } from '@/core/rules/employees/memory-text'
import type { App } from '../app'
import { audit } from '../company/audit'
import { nameOf } from '../company/participants'
import { computerOf, setComputerStatus } from '../computers/computers'
import type { ComputerRecord } from '../computers/records'
import { memberOf } from '../http/membership'
import { unavailable } from '../http/refusal'
import { pairId } from '../ids'
import { job, later } from '../jobs'
import { cut } from '../messaging/views'
import { fromNow, MINUTE, now, SECOND } from '../time'
import type { EmployeeRecord, MemoryRecord } from './records'

export const MEMORY_INDEX_PATH = 'MEMORY.md'
const INDEX_LINES_SHOWN = 200
/** The health panel's texts name these two sizes. */
const LARGE_BYTES = 4 * 1024
const HUGE_BYTES = 16 * 1024
const WAKING_MS = 8 * SECOND

export const memoriesOf = ({ db }: App, { id, companyId, memory, homeId = id }: EmployeeRecord) =>
  db.memories
    .by('company', companyId)
    .filter((each) => each.agentId === id && (!memory?.onComputer || (each.homeId ?? id) === homeId))

/** What was kept from before a tidying is promised for 30 days, and no longer. */
export function forgetOldCopies({ db }: App): void {
  const oldest = beijingDate(-30)
  db.memories.remove(db.memories.all().filter(({ batch }) => batch && batch < oldest))
}

export function remember(
  { db }: App,
  employee: EmployeeRecord,
  memory: Pick<MemoryRecord, 'path' | 'body'> & Partial<MemoryRecord>,
): MemoryRecord {
  const { id: agentId, companyId, homeId } = employee
  return db.memories.put({
    kind: 'note',
    updatedAt: now(),
    ...memory,
    id: pairId(homeId ?? agentId, memory.path),
    companyId,
    agentId,
    homeId,
  })
}

export const wakeComputer = job('computer.wake', 'computers', (app, computer) => {
  if (computer.status === 'standby') setComputerStatus(app, computer, 'online')
})

/** The computer that holds its memory; none when the server does. One that sleeps is woken, in a write of its own. */
export function reachMemory(app: App, employee: EmployeeRecord): ComputerRecord | undefined {
  if (!employee.memory?.onComputer) return undefined
  const computer = computerOf(app, employee.companyId, employee.config.computerId)
  if (!computer || computer.status === 'offline')
    throw unavailable('The employee’s computer is offline', 'computer_unavailable')
  if (computer.status !== 'standby') return computer
  if (!app.db.jobs.get(pairId(wakeComputer.name, computer.id)))
    app.timers.after(0, () => app.store.write(() => later(app, wakeComputer, computer, WAKING_MS)))
  throw unavailable('The employee’s computer is waking up', 'computer_waking')
}

export function memoryHealthOf(app: App, employee: EmployeeRecord): MemoryHealth | undefined {
  const kept = memoriesOf(app, employee).filter(({ batch, privateOf }) => !batch && !privateOf)
  const index = kept.find(({ path }) => path === MEMORY_INDEX_PATH)
  if (!index) return undefined
  const files = kept.filter((memory) => memory !== index)
  const links = [...index.body.matchAll(/\]\(([^()]+)\)/g)].map(([, path]) => path)
  const listed = files.filter(({ path }) => links.includes(path)).length
  const sizes = files.map(({ body }) => Buffer.byteLength(body))
  return {
    files: files.length,
    bytes: sizes.reduce((sum, size) => sum + size, 0),
    listed,
    complete: true,
    orphans: files.length - listed,
    indexOverLimit: Math.max(0, index.body.split('\n').length - INDEX_LINES_SHOWN),
    huge: sizes.filter((size) => size > HUGE_BYTES).length,
    large: sizes.filter((size) => size > LARGE_BYTES).length,
    deadLinks: links.filter((link) => !files.some(({ path }) => path === link)).length,
    lastTidy: employee.memory?.lastTidy,
    needsAttention: employee.memory?.needsAttention,
  }
}

export function toMemoryItem(app: App, memory: MemoryRecord, viewer: { id: string; mayChange: boolean }): MemoryItem {
  const {
    path,
    body,
    kind,
    pinned = false,
    about,
    conversationId,
    privateOf,
    batch,
    updatedAt,
    editedBy,
    companyId,
  } = memory
  const conversation = app.db.conversations.get(conversationId)
  const project = app.db.projects.get(memory.projectId)
  const bodyTruncated = body.length > MEMORY_EDIT_LIMIT
  const mine = privateOf === viewer.id
  const mayChange = viewer.mayChange || mine
  return {
    path,
    body: cut(body, MEMORY_EDIT_LIMIT),
    bodyTruncated,
    kind,
    pinned,
    isIndex: path === MEMORY_INDEX_PATH,
    about,
    source: {
      conversationId,
      conversationTitle: conversation && (conversation.title || nameOf(app, memory.agentId)),
      projectId: project?.id,
      projectName: project?.name,
    },
    private: privateOf
      ? {
          conversationId: conversationId ?? '',
          mine,
          ownerId: privateOf,
          ownerName: nameOf(app, privateOf),
          ownerPresent: Boolean(memberOf(app, companyId, privateOf)),
        }
      : undefined,
    archived: batch ? { batch } : undefined,
    updatedAt,
    editedBy,
    canEdit: mayChange && !bodyTruncated && !batch,
    canDelete: mayChange || about === viewer.id,
  }
}

export const MEMORY_ACTIONS = ['viewed', 'edited', 'deleted'] as const
const SAME_LOOK_MS = 30 * MINUTE

/** Whoever had the private chat learns of each look and change. A page that loads again is still the same look. */
export function auditPrivateMemories(
  app: App,
  actorId: string,
  action: (typeof MEMORY_ACTIONS)[number],
  memories: MemoryRecord[],
): void {
  for (const { companyId, agentId, privateOf } of memories) {
    if (!privateOf || privateOf === actorId) continue
    const entry = { kind: `private_memory_${action}`, companyId, actorId, objectId: pairId(agentId, privateOf) }
    const last = app.db.audit
      .by('company', companyId)
      .findLast((each) => each.kind === entry.kind && each.actorId === actorId && each.objectId === entry.objectId)
    if (action === 'viewed' && last && last.at > fromNow(-SAME_LOOK_MS)) continue
    audit(app, { ...entry, forCompany: true, detail: { agentId, ownerId: privateOf } })
  }
}
