import type { AgentConfig } from '@/core/api/company/participants'
import type { PairingCode } from '@/core/api/computers/computers'
import { AVATAR_LIBRARY_IDS, avatarLibraryUrl } from '@/core/rules/employees/avatars'
import {
  CONFIG_LOCKED_CODE,
  canMoveLockedAgent,
  LOCKED_AGENT_FIELDS,
  MAX_BIO_CHARS,
  MAX_STYLE_CHARS,
  MIN_JOB_DESCRIPTION_CHARS,
} from '@/core/rules/employees/hiring'
import { audit } from '../../company/audit'
import { avatarUrlOf, employeeOf, initialOf } from '../../company/participants'
import { computerOf } from '../../computers/computers'
import { issuePairing } from '../../computers/pairing'
import { storePortrait } from '../../files/portraits'
import type { Body } from '../../http/body'
import { createOnce } from '../../http/once'
import { conflict, forbidden, found, invalid } from '../../http/refusal'
import { asManager, type Call } from '../../http/route'
import { everyoneIn } from '../../realtime/hub'
import type { EmployeeRecord } from '../records'
import { hireSelfServe, moveSelfServe, requireNotMigrating } from '../self-serve'
import { hire, place } from '../staffing'
import { namedEmployee, workingEmployee } from './named'

const RUNTIME_FIELDS = ['model', 'fastModel', 'nativeFastMode', 'providerProfile', 'engine', 'inherit']

/** Only the fields that were sent. */
const sentOf = <Fields extends object>({ fields }: Body, readers: { [Name in keyof Fields]: () => Fields[Name] }) =>
  Object.fromEntries(
    Object.entries<() => unknown>(readers).flatMap(([name, read]) => (name in fields ? [[name, read()]] : [])),
  ) as Partial<Fields>

function colourOf(body: Body): string {
  const colour = body.text('avatarBg')
  if (!/^#[0-9a-f]{6}$/i.test(colour)) throw invalid('avatarBg must be a colour')
  return colour
}

function jobDescriptionOf(body: Body): string {
  const text = body.text('jobDescription', 8000)
  if (text.length < MIN_JOB_DESCRIPTION_CHARS) throw invalid('The job description is too short')
  return text
}

const faceOf = (body: Body) =>
  sentOf(body, {
    name: () => body.text('name', 60),
    role: () => body.optionalText('role', 60) ?? '',
    bio: () => body.optionalText('bio', MAX_BIO_CHARS) ?? '',
    avatarBg: () => colourOf(body),
  })

const modelsOf = (body: Body) =>
  sentOf(body, {
    model: () => body.optionalText('model', 200),
    fastModel: () => body.optionalText('fastModel', 200),
    nativeFastMode: () => body.flag('nativeFastMode'),
  })

const configOf = (body: Body): AgentConfig => ({
  ...modelsOf(body),
  ...sentOf(body, {
    systemPrompt: () => body.text('systemPrompt', MAX_STYLE_CHARS),
    jobDescription: () => jobDescriptionOf(body),
  }),
})

const runtimeOf = (body: Body): AgentConfig => ({
  ...modelsOf(body),
  ...sentOf(body, {
    providerProfile: () => body.optionalText('providerProfile', 100),
    engine: () => body.optionalText('engine', 100),
  }),
  ...(body.has('inherit') && { engineInherit: body.flag('inherit') }),
})

const sends = (body: Body, names: readonly string[]) => names.some((name) => name in body.fields)
const sendsOnly = (body: Body, names: string[]) => Object.keys(body.fields).every((name) => names.includes(name))

function requireUnlocked({ config }: EmployeeRecord, body: Body): void {
  if (config.configLocked && sends(body, [...LOCKED_AGENT_FIELDS, ...RUNTIME_FIELDS, 'jobDescription']))
    throw conflict('The platform manages these settings', CONFIG_LOCKED_CODE)
  if ((config.runtimeConfigLocked || config.selfServe) && sends(body, RUNTIME_FIELDS))
    throw conflict('The platform manages how it runs', 'runtime_config_locked')
}

function hireFromForm(call: Call): EmployeeRecord {
  const { body, company } = call
  const name = body.text('name', 60)
  const computerId = body.optionalText('computerId')
  if (call.query('mode') === 'self-serve') {
    if (!sendsOnly(body, ['name', 'role', 'jobDescription', 'requestId', 'computerId']))
      throw invalid('Only a name, a job title and a job description', 'self_serve_fields')
    return hireSelfServe(
      call,
      company,
      { name, role: body.optionalText('role', 60) ?? '', jobDescription: jobDescriptionOf(body) },
      computerId,
      { source: 'ui' },
    )
  }
  if (company.platformProvisioning)
    throw forbidden('The platform delivers this company’s employees', 'platform_provisioning_only')
  return hire(
    call,
    company,
    { ...faceOf(body), name, config: { ...configOf(body), ...runtimeOf(body), computerId, tools: ['web', 'memory'] } },
    { source: 'ui' },
  )
}

function move(call: Call, employee: EmployeeRecord): EmployeeRecord {
  const { body } = call
  const { config } = employee
  const computerId = body.text('computerId')
  if (config.selfServe) {
    if (!sendsOnly(body, ['computerId']))
      throw invalid('Only the computer can be changed here', 'self_serve_computer_fields')
    return moveSelfServe(call, employee, computerId, { source: 'ui' })
  }
  requireUnlocked(employee, body)
  requireNotMigrating(call, employee)
  const target = found(computerOf(call, call.company.id, computerId), 'Computer')
  if (config.configLocked || config.runtimeConfigLocked) {
    if (!canMoveLockedAgent(call.db.computers.get(config.computerId)?.kind, target.kind, config.engine))
      throw conflict('The platform places this employee', CONFIG_LOCKED_CODE)
    if (!target.engines.some(({ id }) => id === config.engine))
      throw conflict('This computer lacks the employee’s engine', 'employee_computer_incompatible')
  }
  return place(call, { ...employee, config: { ...config, ...runtimeOf(body) } }, target, { source: 'ui' })
}

function setAvatar(call: Call, employee: EmployeeRecord, avatar: string | null): { url: string | null } {
  const url = avatarUrlOf(call, call.db.employees.update(employee, { avatar }))
  call.hub.emit(everyoneIn(employee), { type: 'participants.avatar', participantId: employee.id, avatarUrl: url })
  return { url }
}

export const editorRoutes = [
  asManager('POST /agents', (call) => {
    const { id, config } = createOnce(call, 'employee', call.db.employees, () => hireFromForm(call))
    return { id, engine: config.engine }
  }),

  // `avatarUrl` is not read: the picture has its own operations, and an address from outside is never stored.
  asManager('PUT /agents/:id', (call) => {
    const { body } = call
    const employee = namedEmployee(call)
    const { id, companyId } = employee
    requireUnlocked(employee, body)
    const { name } = call.db.employees.update(employee, {
      ...faceOf(body),
      config: { ...employee.config, ...configOf(body) },
    })
    audit(call, { kind: 'employee_config_changed', companyId, objectId: id, detail: { agentId: id, name } })
    if (name !== employee.name)
      call.hub.emit(everyoneIn(employee), {
        type: 'participants.renamed',
        participantId: id,
        name,
        initial: initialOf(name),
      })
    call.hub.emit(everyoneIn(employee), { type: 'participants.roster_changed' })
  }),

  asManager('POST /agents/:id/computer', (call) => ({ engine: move(call, workingEmployee(call)).config.engine })),

  asManager('POST /agents/:id/avatar', (call) => {
    const employee = found(employeeOf(call, call.company.id, call.param('id')), 'Employee')
    return setAvatar(call, employee, storePortrait(call, employee.companyId))
  }),
  asManager('PUT /agents/:id/avatar', (call) => {
    const preset = call.body.oneOf('preset', [...AVATAR_LIBRARY_IDS, null])
    return setAvatar(call, namedEmployee(call), preset && avatarLibraryUrl(preset))
  }),

  asManager('POST /computers/:id/repair', (call): PairingCode => {
    const computer = found(computerOf(call, call.company.id, call.param('id')), 'Computer')
    if (computer.kind === 'cloud') throw conflict('A cloud computer is never paired')
    return issuePairing(call, call.company.id, { type: 'repair', computerId: computer.id })
  }),
]
