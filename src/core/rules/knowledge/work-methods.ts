// What an employee has learned about how to do a kind of work, and the cards that propose a change to it.
import type {
  WorkMethodCandidate,
  WorkMethodChange,
  WorkMethodList,
  WorkMethodStatus,
} from '../../api/knowledge/work-methods'
import type { Translate } from '../../i18n'
import { isFiniteNumber, keyOfCode } from '../values'
import { diffWithoutFrontMatter } from './front-matter'

const WORK_METHOD_ERRORS = [
  'forbidden',
  'not_found',
  'learning_disabled',
  'candidate_active',
  'candidate_retired',
  'candidate_rejected',
  'candidate_expired',
  'candidate_replaced',
  'candidate_stale',
  'work_method_limit',
  'already_active',
  'not_active',
  'not_stopped',
  'no_such_version',
  'not_a_member',
] as const

export const workMethodErrorKey = (code: unknown) => keyOfCode('wm.err.', WORK_METHOD_ERRORS, code)

/** Older records don't say it. */
export const isNewWorkMethod = ({ isNewWorkMethod: isNew, baseVersion, changeKind }: WorkMethodChange) =>
  isNew ?? (baseVersion === null && (changeKind === 'rewrite' || changeKind === 'rule_add'))

export function workMethodChangeLabel(t: Translate, change: WorkMethodChange & { status?: WorkMethodStatus }): string {
  if (isNewWorkMethod(change)) return t('wm.change.new')
  const { changeKind, ruleNo: n, status } = change
  switch (changeKind) {
    case 'rule_add':
      // A new rule's number is certain only once the rule is in.
      return n && (status === 'active' || status === 'retired') ? t('wm.change.add', { n }) : t('wm.change.addPlain')
    case 'rule_replace':
      return n ? t('wm.change.replace', { n }) : t('wm.change.replacePlain')
    case 'rule_remove':
      return n ? t('wm.change.remove', { n }) : t('wm.change.removePlain')
    default:
      return t(
        keyOfCode('wm.change.', ['rewrite', 'rollback', 'disable', 'restore', 'copy'], changeKind) ??
          'wm.change.manual',
      )
  }
}

export const workMethodCardTitle = (t: Translate, item: WorkMethodCandidate) =>
  `《${item.title}》· ${workMethodChangeLabel(t, item)}`

export function workMethodCardForm({ status, effectPath }: WorkMethodCandidate) {
  if (status === 'waiting_consent') return 'consent'
  if (status === 'pending') return 'open'
  return status === 'active' && effectPath === 'direct' ? 'receipt' : 'closed'
}

export const hasPreviousRule = ({ changeKind, previousRuleText }: WorkMethodCandidate) =>
  (changeKind === 'rule_replace' || changeKind === 'rule_remove') && Boolean(previousRuleText)

export const hasWorkMethodDiff = (item: WorkMethodCandidate) =>
  (item.isNewWorkMethod || item.changeKind === 'rewrite') &&
  diffWithoutFrontMatter(item.diff).some(({ op }) => op !== 'same')

export const canWithdrawWorkMethod = ({ can }: WorkMethodCandidate) => can.withdraw === true

export function workMethodReceiptText(t: Translate, { title, ruleNo, ruleText, ...item }: WorkMethodCandidate): string {
  const version = item.version ?? ''
  return ruleNo
    ? t('wm.receipt.recorded', { title, version, n: ruleNo, text: ruleText ?? '' })
    : t('wm.receipt.recordedPlain', { title, version })
}

/** A first version has nothing to go back to. */
export const workMethodStopAction = ({ baseVersion }: WorkMethodChange) =>
  isFiniteNumber(baseVersion) ? ({ kind: 'rollback', version: baseVersion } as const) : ({ kind: 'disable' } as const)

/** How far the employee has come in forgetting the rules that no longer count. */
export function workMethodNoticeSummary(
  t: Translate,
  formatTime: (time: string) => string,
  notices: WorkMethodList['notices'],
): string | null {
  if (!notices) return null
  const { open: n, shown, sessions, lastAckedAt } = notices
  if (n <= 0) return lastAckedAt ? t('wm.notices.acked', { when: formatTime(lastAckedAt) }) : null
  const { total: m = 0, done = 0 } = sessions ?? {}
  if (m <= 1) return t(shown > 0 ? 'wm.notices.notified' : 'wm.notices.pending', { n })
  if (done > 0) return t('wm.notices.partial', { n, m, done })
  return t(shown > 0 ? 'wm.notices.notifiedSessions' : 'wm.notices.pendingSessions', { n, m })
}
