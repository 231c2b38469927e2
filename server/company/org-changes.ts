import type { DepartmentInput } from '@/core/api/company/org'
import { COST_CENTER_MAX, ORG_NAME_MAX, POSITION_CODE_PATTERN } from '@/core/rules/company/organisation'
import { Body } from '../http/body'
import { memberOf, membersOf } from '../http/membership'
import { createOnce } from '../http/once'
import { conflict, invalid, Refusal } from '../http/refusal'
import { asManager, type Call } from '../http/route'
import { newId, pairId } from '../ids'
import { everyoneIn } from '../realtime/hub'
import { now } from '../time'
import { departmentAndAbove } from './departments'
import { grantedBlueprintIds } from './org'
import { employeesOf, requireWorking } from './participants'
import type { DepartmentRecord } from './records'

const missing = (what: 'department' | 'position' | 'member' | 'employee') =>
  new Refusal(404, `That ${what} does not exist`, `${what}_not_found`)

/** Who may use which employee may have changed. */
const announcePlaces = ({ hub, company }: Call) =>
  hub.emit(everyoneIn({ companyId: company.id }), { type: 'participants.roster_changed' })

function departmentOf({ db, company }: Call, id: string): DepartmentRecord {
  const department = db.departments.get(id)
  if (department?.companyId !== company.id) throw missing('department')
  return department
}

function activeDepartmentId(call: Call, id: string | null): string | null {
  if (id && departmentOf(call, id).archivedAt) throw conflict('The department is archived', 'department_archived')
  return id
}

function positionOf({ db, company }: Call, code: string) {
  const position = db.positions.get(pairId(company.id, code))
  if (!position) throw missing('position')
  return position
}

function activePositionCode(call: Call, code: string | null): string | null {
  if (code && positionOf(call, code).archivedAt) throw conflict('The position is archived', 'position_archived')
  return code
}

const activeDepartments = ({ db, company }: Call) =>
  db.departments.by('company', company.id).filter(({ archivedAt }) => !archivedAt)

function requireRoomInTree(call: Call, id: string, { name, parentId }: DepartmentInput): void {
  if (departmentAndAbove(call, activeDepartmentId(call, parentId)).some((above) => above.id === id)) {
    throw conflict('A department cannot stand below itself', 'department_cycle')
  }
  if (activeDepartments(call).some((other) => other.id !== id && other.parentId === parentId && other.name === name)) {
    throw conflict('This name is taken at this level', 'department_name_taken')
  }
}

/** What the request leaves out stays as it was. */
function saveDepartment(call: Call, before?: DepartmentRecord): DepartmentRecord {
  const id = activeDepartmentId(call, before?.id ?? null) ?? newId('dept-')
  const body = new Body({ ...before, ...call.body.fields })
  const input = {
    name: body.text('name', ORG_NAME_MAX),
    parentId: body.optionalText('parentId'),
    headUserId: body.optionalText('headUserId'),
    costCenterCode: body.optionalText('costCenterCode', COST_CENTER_MAX),
  }
  if (input.headUserId && !memberOf(call, call.company.id, input.headUserId)) throw missing('member')
  requireRoomInTree(call, id, input)
  const department = call.db.departments.put({ id, companyId: call.company.id, archivedAt: null, ...input })
  announcePlaces(call)
  return department
}

/** A position may keep a template that has been revoked since, but take none. */
function readPosition(call: Call, before?: { name: string; blueprintId: string | null }) {
  const body = new Body({ ...before, ...call.body.fields })
  const blueprintId = body.optionalText('blueprintId')
  if (blueprintId && blueprintId !== before?.blueprintId && !grantedBlueprintIds(call).includes(blueprintId)) {
    throw conflict('The template is not granted to the company', 'blueprint_not_granted')
  }
  return { name: body.text('name', ORG_NAME_MAX), blueprintId }
}

export const orgChangeRoutes = [
  asManager('POST /kovra/org/departments', (call) => {
    createOnce(call, 'Department', call.db.departments, () => saveDepartment(call))
  }),
  asManager('PATCH /kovra/org/departments/:id', (call) => {
    saveDepartment(call, departmentOf(call, call.param('id')))
  }),

  asManager('POST /kovra/org/departments/:id/archive', (call) => {
    const department = departmentOf(call, call.param('id'))
    const { id, companyId } = department
    const archived = call.body.flag('archived')
    const holdsAnything =
      activeDepartments(call).some(({ parentId }) => parentId === id) ||
      [...membersOf(call, companyId), ...employeesOf(call, companyId)].some(({ departmentId }) => departmentId === id)
    if (archived && holdsAnything) throw conflict('The department is not empty', 'department_not_empty')
    if (!archived) requireRoomInTree(call, id, department)
    call.db.departments.update(department, { archivedAt: archived ? now() : null })
  }),

  asManager('POST /kovra/org/positions', (call) => {
    const code = call.body.text('code')
    if (!new RegExp(`^${POSITION_CODE_PATTERN}$`).test(code))
      throw invalid('The code may hold only a-z, 0-9, "_" and "-"')
    const id = pairId(call.company.id, code)
    createOnce(call, 'Position', call.db.positions, () => {
      if (call.db.positions.get(id)) throw conflict('This code is taken', 'position_code_taken')
      return call.db.positions.put({ id, companyId: call.company.id, archivedAt: null, code, ...readPosition(call) })
    })
  }),

  asManager('PATCH /kovra/org/positions/:code', (call) => {
    const position = positionOf(call, call.param('code'))
    activePositionCode(call, position.code)
    call.db.positions.update(position, readPosition(call, position))
  }),

  asManager('POST /kovra/org/positions/:code/archive', (call) => {
    const position = positionOf(call, call.param('code'))
    const archived = call.body.flag('archived')
    if (archived && employeesOf(call, call.company.id).some(({ positionCode }) => positionCode === position.code)) {
      throw conflict('Digital employees still hold this position', 'position_in_use')
    }
    call.db.positions.update(position, { archivedAt: archived ? now() : null })
  }),

  asManager('PUT /kovra/org/members/:id', (call) => {
    const member = memberOf(call, call.company.id, call.param('id'))
    if (!member) throw missing('member')
    const departmentId = activeDepartmentId(call, call.body.optionalText('departmentId'))
    call.db.members.update(member, { departmentId })
    announcePlaces(call)
  }),

  asManager('PUT /kovra/org/employees/:id', (call) => {
    const { db, body } = call
    const employee = db.employees.get(call.param('id'))
    if (employee?.companyId !== call.company.id) throw missing('employee')
    requireWorking(employee)
    const change = {
      ...('departmentId' in body.fields && {
        departmentId: activeDepartmentId(call, body.optionalText('departmentId')),
      }),
      ...('positionCode' in body.fields && {
        positionCode: activePositionCode(call, body.optionalText('positionCode')),
      }),
    }
    db.employees.update(employee, change)
    announcePlaces(call)
  }),
]
