// How much an employee may do at once. The fixed Chinese texts are the platform console's.
import type { ResolvedSessionPolicy, SessionPolicy } from '../../api/employees/employees'
import { fieldsOf, isOneOf } from '../values'

export const MAX_PARALLEL_SESSIONS = 8
export const MAX_ACTIVE_WORK_ITEMS = 32
const PRIORITY_POLICIES = ['fifo', 'priority'] as const

type PolicyField = keyof SessionPolicy

/** `null` inherits from the template; NaN stands for a text that is no whole number. */
export type SessionPolicyForm = { [Field in PolicyField]: SessionPolicy[Field] | null }

const DEFAULT_SESSION_POLICY: Readonly<SessionPolicy> = {
  maxParallelSessions: 1,
  maxActiveWorkItems: 1,
  priorityPolicy: 'fifo',
}
export const EMPTY_SESSION_POLICY_FORM: Readonly<SessionPolicyForm> = {
  maxParallelSessions: null,
  maxActiveWorkItems: null,
  priorityPolicy: null,
}

export const SESSION_POLICY_ERRORS = {
  parallel_range: '并行上限必须是 1 到 8 的整数。',
  active_range: '活跃上限必须是 1 到 32 的整数。',
  active_below_parallel: '活跃上限不能低于并行上限。',
  priority_invalid: '排队顺序只能是「先到先做」或「按工作项优先级」。',
}
export const SESSION_POLICY_SOURCE_LABELS = { instance: '平台设置', template: '模板', default: '默认' }
export const PRIORITY_POLICY_LABELS = { fifo: '先到先做', priority: '按工作项优先级' }

const isIntegerInRange = (value: unknown, low: number, high: number): value is number =>
  typeof value === 'number' && Number.isSafeInteger(value) && value >= low && value <= high
const isPriorityPolicy = (value: unknown) => isOneOf(PRIORITY_POLICIES, value)
export const priorityPolicyOrNull = (value: unknown) => (isPriorityPolicy(value) ? value : null)

export function normalizeSessionPolicy(stored: unknown): Partial<SessionPolicy> {
  const { maxParallelSessions, maxActiveWorkItems, priorityPolicy } = fieldsOf(stored)
  return {
    ...(isIntegerInRange(maxParallelSessions, 1, MAX_PARALLEL_SESSIONS) && { maxParallelSessions }),
    ...(isIntegerInRange(maxActiveWorkItems, 1, MAX_ACTIVE_WORK_ITEMS) && { maxActiveWorkItems }),
    ...(isPriorityPolicy(priorityPolicy) && { priorityPolicy }),
  }
}

export function resolveSessionPolicy(template: unknown, instance: unknown): ResolvedSessionPolicy {
  const [inherited, own] = [normalizeSessionPolicy(template), normalizeSessionPolicy(instance)]
  const policy = { ...DEFAULT_SESSION_POLICY, ...inherited, ...own }
  const sourceOf = (field: PolicyField) => (field in own ? 'instance' : field in inherited ? 'template' : 'default')
  return {
    ...policy,
    maxActiveWorkItems: Math.max(policy.maxActiveWorkItems, policy.maxParallelSessions),
    source: {
      maxParallelSessions: sourceOf('maxParallelSessions'),
      maxActiveWorkItems: sourceOf('maxActiveWorkItems'),
      priorityPolicy: sourceOf('priorityPolicy'),
    },
  }
}

export const isParallelPolicy = (policy: SessionPolicy | null | undefined) => (policy?.maxParallelSessions ?? 0) >= 2

export const sessionPolicyForm = (stored: unknown): SessionPolicyForm => ({
  ...EMPTY_SESSION_POLICY_FORM,
  ...normalizeSessionPolicy(stored),
})

export const sameSessionPolicy = (a: SessionPolicyForm, b: SessionPolicyForm) =>
  a.maxParallelSessions === b.maxParallelSessions &&
  a.maxActiveWorkItems === b.maxActiveWorkItems &&
  a.priorityPolicy === b.priorityPolicy

export function parseLimitInput(text: string): number | null {
  if (!text.trim()) return null
  return /^\d+$/.test(text.trim()) ? Number(text) : Number.NaN
}

export function validateSessionPolicy(form: Record<PolicyField, unknown>): (keyof typeof SESSION_POLICY_ERRORS)[] {
  const { maxParallelSessions: parallel, maxActiveWorkItems: active, priorityPolicy } = normalizeSessionPolicy(form)
  const faults = [
    form.maxParallelSessions !== null && !parallel && 'parallel_range',
    form.maxActiveWorkItems !== null && !active && 'active_range',
    parallel !== undefined && active !== undefined && active < parallel && 'active_below_parallel',
    form.priorityPolicy !== null && !priorityPolicy && 'priority_invalid',
  ] as const
  return faults.filter((fault) => fault !== false)
}

export const sessionPolicyPayload = ({
  maxParallelSessions,
  maxActiveWorkItems,
  priorityPolicy,
}: SessionPolicyForm): SessionPolicyForm => ({ maxParallelSessions, maxActiveWorkItems, priorityPolicy })

/** What the field would become if it were inherited, while the others keep their edited values. */
export function sessionPolicyInheritLabel(template: unknown, form: SessionPolicyForm, field: PolicyField): string {
  const policy = resolveSessionPolicy(template, { ...form, [field]: null })
  const value = field === 'priorityPolicy' ? PRIORITY_POLICY_LABELS[policy[field]] : policy[field]
  if (policy.source[field] === 'template') return `跟模板（${value}）`
  return field === 'maxActiveWorkItems' ? `跟模板（未声明，同并行上限：${value}）` : `跟模板（未声明，默认 ${value}）`
}

export const sessionPolicySummary = (policy: SessionPolicy) =>
  `并行 ${policy.maxParallelSessions} · 活跃 ${policy.maxActiveWorkItems} · ${PRIORITY_POLICY_LABELS[policy.priorityPolicy]}`
