import type { Trainer, WorkMethodCandidate, WorkMethodList, WorkMethodVersion } from '@/core/api/knowledge/work-methods'
import { versionLineDiff } from '@/core/text/line-diff'
import { accessTo, mayUse } from '../../company/access'
import { requireFlag } from '../../company/flags'
import { nameOf } from '../../company/participants'
import { memberOf } from '../../http/membership'
import { conflict, forbidden, found, invalid, Refusal } from '../../http/refusal'
import { asManager, type Call, inCompany, recordOf } from '../../http/route'
import { everyoneIn } from '../../realtime/hub'
import { now } from '../../time'
import type { EmployeeRecord, MethodVersionRecord } from '../records'
import {
  changeVersion,
  isStopped,
  isUndecided,
  methodStatusOf,
  putInEffect,
  reviseMethod,
  toMethodChange,
  versionsOf,
  workMethodListOf,
} from '../work-methods'
import { namedEmployee } from './named'

const METHOD = '/kovra/learning/agents/:id/work-methods/:skill'
const CANDIDATE = '/kovra/learning/candidates/:id'

const requireLearning = (call: Call) =>
  requireFlag(call, call.company.id, 'kovra_employee_learning', 'learning_disabled')
const trains = (call: Call, employee: EmployeeRecord) => accessTo(call, call.member, employee).train

function learner(call: Call): EmployeeRecord {
  const employee = namedEmployee(call)
  requireLearning(call)
  return found((trains(call, employee) || mayUse(call, call.member, employee)) && employee, 'Employee')
}

function methodToChange(call: Call) {
  const employee = learner(call)
  if (!trains(call, employee)) throw forbidden('Only its trainers, owners and admins can do that', 'forbidden')
  const versions = versionsOf(call, employee.id, call.param('skill'))
  const [head] = versions
  if (!head) throw new Refusal(404, 'Work method not found', 'not_found')
  return { head, versions }
}

function namedCandidate(call: Call) {
  const candidate = recordOf(call, call.db.methodVersions, 'Proposal')
  requireLearning(call)
  const employee = found(call.db.employees.get(candidate.employeeId), 'Employee')
  const status = methodStatusOf(candidate)
  const isTrainer = trains(call, employee)
  const consents = candidate.consentOf === call.user.id
  const inChat = call.db.conversations.get(candidate.conversationId)?.members.includes(call.user.id)
  const stillPrivate = candidate.consentOf && !candidate.consented
  found(stillPrivate ? consents : isTrainer || inChat, 'Proposal')
  const decides = isTrainer && status === 'pending'
  const can = {
    confirm: decides,
    dismiss: decides,
    consent: consents && status === 'waiting_consent',
    withdraw: isTrainer && status === 'active' && !isStopped(candidate),
  }
  return { candidate, employee, status, can }
}

function candidateToDecide(call: Call, action: 'confirm' | 'dismiss' | 'consent'): MethodVersionRecord {
  const { candidate, status, can } = namedCandidate(call)
  if (!isUndecided(status)) throw conflict('This proposal has been settled', `candidate_${status}`)
  if (!can[action]) throw forbidden('This is not yours to decide', 'forbidden')
  return candidate
}

const rejectedBy = ({ user }: Call) => ({ status: 'rejected' as const, decidedBy: user.id, decidedAt: now() })

export const workMethodRoutes = [
  inCompany('GET /kovra/learning/agents/:id/work-methods', (call): WorkMethodList => {
    const employee = learner(call)
    return { ...workMethodListOf(call, employee.id), canManage: trains(call, employee) }
  }),
  inCompany(`GET ${METHOD}/versions`, (call): { versions: WorkMethodVersion[] } => ({
    versions: versionsOf(call, learner(call).id, call.param('skill')).map((each) => ({
      ...toMethodChange(call, each),
      version: each.version ?? 0,
      body: each.body,
      readCount: each.readCount,
    })),
  })),
  inCompany(`POST ${METHOD}/disable`, (call) => {
    const { head } = methodToChange(call)
    if (isStopped(head)) throw conflict('It is stopped already', 'not_active')
    reviseMethod(call, head, 'disable', head.body, call.user.id)
  }),
  inCompany(`POST ${METHOD}/restore`, (call) => {
    const { head } = methodToChange(call)
    if (!isStopped(head)) throw conflict('It is not stopped', 'not_stopped')
    reviseMethod(call, head, 'restore', head.body, call.user.id)
  }),
  inCompany(`POST ${METHOD}/rollback`, (call) => {
    const { head, versions } = methodToChange(call)
    const wanted = versions.find((each) => each.version === call.body.fields.version && !isStopped(each))
    if (!wanted) throw conflict('There is no such version', 'no_such_version')
    if (wanted === head) throw conflict('That version is in effect', 'already_active')
    reviseMethod(call, head, 'rollback', wanted.body, call.user.id)
  }),

  inCompany(`GET ${CANDIDATE}`, (call): { candidate: WorkMethodCandidate } => {
    const { candidate, employee, can } = namedCandidate(call)
    const { skillName, description, previousRuleText, body, expiresAt, version, direct } = candidate
    const base = versionsOf(call, employee.id, skillName).find((each) => each.version === candidate.baseVersion)
    const agent = { id: employee.id, name: employee.name }
    const shown = {
      skillName,
      description,
      previousRuleText,
      expiresAt,
      agent,
      can,
      version: version ?? undefined,
      body: body || undefined,
    }
    return {
      candidate: {
        ...toMethodChange(call, candidate),
        ...shown,
        effectPath: direct ? 'direct' : 'confirmed',
        diff: body ? versionLineDiff(base?.body ?? '', body) : [],
      },
    }
  }),
  inCompany(`POST ${CANDIDATE}/confirm`, (call) => putInEffect(call, candidateToDecide(call, 'confirm'), call.user.id)),
  inCompany(`POST ${CANDIDATE}/dismiss`, (call) =>
    changeVersion(call, candidateToDecide(call, 'dismiss'), rejectedBy(call)),
  ),
  inCompany(`POST ${CANDIDATE}/consent/accept`, (call) => {
    changeVersion(call, candidateToDecide(call, 'consent'), { status: 'pending', consented: true })
    const { candidate, can } = namedCandidate(call)
    if (can.confirm) putInEffect(call, candidate, call.user.id)
  }),
  inCompany(`POST ${CANDIDATE}/consent/decline`, (call) =>
    changeVersion(call, candidateToDecide(call, 'consent'), {
      ...rejectedBy(call),
      body: '',
      ruleText: undefined,
      description: undefined,
    }),
  ),

  asManager('GET /kovra/learning/agents/:id/trainers', (call): { trainers: Trainer[] } => ({
    trainers: learner(call).trainerIds.map((userId) => ({
      userId,
      name: nameOf(call, userId),
      member: Boolean(memberOf(call, call.company.id, userId)),
    })),
  })),
  asManager('PUT /kovra/learning/agents/:id/trainers', (call) => {
    const employee = learner(call)
    const trainerIds = [...new Set(call.body.texts('userIds', 100))]
    const isStranger = (id: string) => !employee.trainerIds.includes(id) && !memberOf(call, call.company.id, id)
    if (trainerIds.some(isStranger)) throw invalid('A trainer must belong to the company', 'not_a_member')
    call.db.employees.update(employee, { trainerIds })
    call.hub.emit(everyoneIn(employee), { type: 'learned_skill.updated', agentId: employee.id })
  }),
]
