import type { EmployeeHealth, HealthLevel } from '@/core/api/platform/employees'
import { sumOf } from '@/core/rules/lists'
import type { App } from '../app'
import type { EmployeeRecord } from '../employees/records'
import { toAgentRun } from '../employees/traces'
import { MAX_WORK_METHODS, skillsOf, workMethodListOf } from '../employees/work-methods'
import { DAY, fromNow, newestFirst, now } from '../time'
import { recentRunsOf } from './replay'

const RULES_MAX_CHARS = 6000
const RULE_MAX_CHARS = 2000
const MAX_SKILLS = 40

const levelOf = (...ratios: number[]): HealthLevel =>
  Math.max(...ratios) > 1 ? 'overflow' : Math.max(...ratios) >= 0.8 ? 'warn' : 'ok'

/** The procedures and decisions that are published to the whole company, the newest first into the budget. */
function standingRulesOf({ db }: App, companyId: string): EmployeeHealth['standingRules'] {
  const rules = db.knowledge
    .by('company', companyId)
    .filter(
      ({ status, scope, assetKind }) => status === 'published' && scope.type === 'company' && assetKind !== 'knowledge',
    )
  const droppedRules: string[] = []
  let totalChars = 0
  for (const { title, content } of newestFirst(rules, (rule) => rule.createdAt)) {
    totalChars += Math.min(content.length, RULE_MAX_CHARS)
    if (totalChars > RULES_MAX_CHARS) droppedRules.push(title)
  }
  const usageRatio = totalChars / RULES_MAX_CHARS
  const truncatedRules = rules.filter(({ content }) => content.length > RULE_MAX_CHARS).map(({ title }) => title)
  return {
    status: levelOf(usageRatio),
    totalChars,
    maxChars: RULES_MAX_CHARS,
    usageRatio,
    ruleCount: rules.length,
    droppedRules,
    truncatedRules,
  }
}

export function healthOf(app: App, employee: EmployeeRecord): EmployeeHealth {
  const { db } = app
  const standingRules = standingRulesOf(app, employee.companyId)
  const skills = skillsOf(app, employee).filter(({ path }) => /^skills\/[^/]+\/SKILL\.md$/.test(path))
  const learnedCount = skills.filter(({ origin }) => origin === 'learned').length
  const nonLearnedCount = skills.length - learnedCount
  const skillRatios = [nonLearnedCount / MAX_SKILLS, learnedCount / MAX_WORK_METHODS]
  const { workMethods, candidates, notices } = workMethodListOf(app, employee.id)
  const statuses = recentRunsOf(app, employee).map((run) => toAgentRun(app, run).status)
  const count = (...wanted: string[]) => statuses.filter((status) => wanted.includes(status)).length
  const [succeeded, failed, cancelled] = [count('completed'), count('failed', 'stalled'), count('cancelled')]
  const total = succeeded + failed + cancelled
  const rejected = db.approvals
    .by('company', employee.companyId)
    .filter(
      ({ agentId, status, createdAt }) =>
        agentId === employee.id && status === 'rejected' && createdAt >= fromNow(-30 * DAY),
    )
  return {
    overall: levelOf(standingRules.usageRatio, ...skillRatios),
    measuredAt: now(),
    standingRules,
    skillIndex: {
      status: levelOf(...skillRatios),
      totalCount: skills.length,
      totalMax: MAX_SKILLS + MAX_WORK_METHODS,
      mountedPackCount: new Set(db.skillPackMounts.by('employee', employee.id).map(({ packId }) => packId)).size,
      nonLearnedCount,
      nonLearnedMax: MAX_SKILLS,
      learnedCount,
      learnedMax: MAX_WORK_METHODS,
    },
    learning: {
      activeWorkMethods: learnedCount,
      totalReads: sumOf(workMethods, ({ readCount }) => readCount),
      pendingCandidates: candidates.length,
      unackedNotices: notices?.open ?? 0,
      lastReadAt:
        workMethods
          .flatMap(({ lastReadAt }) => lastReadAt ?? [])
          .sort()
          .at(-1) ?? null,
    },
    runs30d: {
      successRate: total ? succeeded / total : null,
      total,
      succeeded,
      failed,
      cancelled,
      approvalRejected30d: rejected.length,
    },
  }
}
