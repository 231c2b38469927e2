// A work method is the row of its versions. The newest that was confirmed is in effect, unless it is a stop.
import type { WorkMethodList, WorkMethodStatus } from '@/core/api/knowledge/work-methods'
import { isOneOf } from '@/core/rules/values'
import type { App } from '../app'
import { nameOf } from '../company/participants'
import { conflict } from '../http/refusal'
import { newId, pairId } from '../ids'
import { everyoneIn } from '../realtime/hub'
import { hasPassed, now } from '../time'
import type { EmployeeRecord, MethodVersionRecord, RunRecord, SkillRecord } from './records'

export const MAX_WORK_METHODS = 12

export const versionsOf = ({ db }: App, employeeId: string, skillName: string) =>
  db.methodVersions
    .by('employee', employeeId)
    .filter((each) => each.skillName === skillName && each.version !== null)
    .sort((a, b) => (b.version ?? 0) - (a.version ?? 0))

export const methodsOf = ({ db }: App, employeeId: string) =>
  db.methodVersions.by('employee', employeeId).filter(({ status }) => status === 'active')

export const isStopped = ({ changeKind }: MethodVersionRecord) => changeKind === 'disable'

export const isUndecided = (status: WorkMethodStatus) => status === 'pending' || status === 'waiting_consent'

export const methodStatusOf = ({ status, expiresAt }: MethodVersionRecord): WorkMethodStatus =>
  isUndecided(status) && expiresAt && hasPassed(expiresAt) ? 'expired' : status

/** Everything that the employee can read up on: its skills, and the work methods in effect. */
export function skillsOf(app: App, { id, companyId }: EmployeeRecord): SkillRecord[] {
  const learned = methodsOf(app, id)
    .filter((method) => !isStopped(method))
    .map(
      ({ skillName, body, decidedAt }): SkillRecord => ({
        id: pairId(id, skillName),
        companyId,
        employeeId: id,
        path: `skills/${skillName}/SKILL.md`,
        body,
        origin: 'learned',
        updatedAt: decidedAt ?? now(),
      }),
    )
  return [...app.db.skills.by('company', companyId).filter(({ employeeId }) => employeeId === id), ...learned]
}

export function changeVersion(app: App, version: MethodVersionRecord, change: Partial<MethodVersionRecord>): void {
  app.db.methodVersions.put({ ...version, ...change })
  app.hub.emit(everyoneIn(version), { type: 'learned_skill.updated', lsvId: version.id, agentId: version.employeeId })
}

export function putInEffect(app: App, next: MethodVersionRecord, decidedBy: string): void {
  if (!isStopped(next) && app.db.employees.get(next.employeeId)?.policies.learningMode === 'disabled')
    throw conflict('Learning is switched off for this employee', 'learning_disabled')
  const [head] = versionsOf(app, next.employeeId, next.skillName)
  if ((head?.version ?? null) !== next.baseVersion)
    throw conflict('The work method has changed since', 'candidate_stale')
  const others = methodsOf(app, next.employeeId).filter((method) => method !== head && !isStopped(method))
  if (!isStopped(next) && others.length >= MAX_WORK_METHODS)
    throw conflict('It has too many work methods', 'work_method_limit')
  if (head) changeVersion(app, head, { status: 'retired' })
  changeVersion(app, next, { status: 'active', version: (head?.version ?? 0) + 1, decidedBy, decidedAt: now() })
}

/** Stopping, restoring and rolling back each add a version, so that the history stays whole. */
export function reviseMethod(
  app: App,
  head: MethodVersionRecord,
  changeKind: 'disable' | 'restore' | 'rollback',
  body: string,
  decidedBy: string,
): void {
  const { companyId, employeeId, skillName, title, description, conversationId } = head
  const kept = { companyId, employeeId, skillName, title, description, conversationId }
  putInEffect(
    app,
    {
      ...kept,
      id: newId('method-'),
      status: 'pending',
      version: null,
      baseVersion: head.version,
      changeKind,
      body,
      readCount: 0,
    },
    decidedBy,
  )
}

/** Each turn reads the methods that are in effect. */
export function countMethodReads(app: App, { employeeId, status, endedAt }: RunRecord): void {
  if (status !== 'completed' || !endedAt) return
  for (const method of methodsOf(app, employeeId)) {
    if (!isStopped(method) && endedAt > (method.decidedAt ?? ''))
      app.db.methodVersions.update(method, { readCount: method.readCount + 1, lastReadAt: endedAt })
  }
}

/** The employee hears at its next turn that a rule no longer counts. */
function noticesOf(app: App, employeeId: string): WorkMethodList['notices'] {
  const runs = app.db.runs.by('employee', employeeId).filter(({ status }) => status === 'completed')
  const heard = methodsOf(app, employeeId)
    .filter(({ changeKind }) => isOneOf(['rule_replace', 'rule_remove', 'rollback', 'disable'], changeKind))
    .map(({ decidedAt = '' }) => runs.find(({ startedAt }) => startedAt > decidedAt)?.endedAt ?? undefined)
  return { open: heard.filter((time) => !time).length, shown: 0, lastAckedAt: heard.filter(Boolean).sort().at(-1) }
}

export function toMethodChange(app: App, version: MethodVersionRecord) {
  const { id, title, changeKind, ruleNo, ruleText, baseVersion, decidedAt, decidedBy } = version
  const name = decidedBy && nameOf(app, decidedBy)
  return {
    id,
    title,
    changeKind,
    ruleNo,
    ruleText,
    baseVersion,
    decidedAt,
    decidedBy: name ? { name } : undefined,
    status: methodStatusOf(version),
    isNewWorkMethod: baseVersion === null,
  }
}

export function workMethodListOf(app: App, employeeId: string): Omit<WorkMethodList, 'canManage'> {
  const proposals = app.db.methodVersions.by('employee', employeeId).filter((each) => isUndecided(methodStatusOf(each)))
  return {
    notices: noticesOf(app, employeeId),
    // The words of a private chat stay there until its person has agreed.
    candidates: proposals.map((each) => ({
      ...toMethodChange(app, each),
      ruleText: undefined,
      expiresAt: each.expiresAt,
      conversationId: each.conversationId ?? '',
      anchorMessageId: each.anchorMessageId ?? '',
    })),
    workMethods: methodsOf(app, employeeId)
      .sort((a, b) => Number(isStopped(a)) - Number(isStopped(b)) || a.skillName.localeCompare(b.skillName))
      .map((method) => {
        const { skillName, title, description, version, body, readCount, lastReadAt, conversationId, decidedAt } =
          method
        const state = isStopped(method) ? 'stopped' : 'active'
        const ruleCount = body.match(/^\d+\. /gm)?.length ?? 0
        return {
          skillName,
          title,
          description,
          version: version ?? 0,
          state,
          ruleCount,
          readCount,
          lastReadAt,
          conversationId,
          confirmedAt: decidedAt,
          confirmedBy: toMethodChange(app, method).decidedBy,
        }
      }),
  }
}
