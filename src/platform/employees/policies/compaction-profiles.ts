import {
  COMPACTION_POLICIES,
  COMPACTION_PROFILE_KEYS,
  type CompactionPolicy,
  type CompactionProfile,
} from '@/core/rules/employees/compaction'
import { fieldsOf } from '@/core/rules/values'
import { useWindowEvent } from '../../routing/navigation'

const COMPACTION_CONTEXT_TOKENS = 1_000_000
const COMPACTION_CHANGED_EVENT = 'kovra:compaction-changed'

export const CompactionProfiles = {
  economy: {
    name: '节能',
    badge: '省费默认',
    tone: 'green',
    description: '客服、销售、高频永久长会话（实测中文保留 ~33k，压后净空间 ~88k）',
  },
  balanced: {
    name: '均衡',
    badge: '常规均衡',
    tone: 'blue',
    description: '综合助手、常规运营与多步协作（实测中文保留 ~40k，压后净空间 ~181k）',
  },
  long_context: {
    name: '长任务',
    badge: '重度长任务',
    tone: 'purple',
    description: '研发重构、多合同/大报表深度分析（实测中文保留 ~53k，压后净空间 ~318k）',
  },
  full_context: {
    name: '满窗 1M',
    badge: '高费用慎用',
    tone: 'amber',
    description: '超大文档深度分析或排障对照（与原生 1M 触发线一致，实测中文保留 ~80k）',
  },
} as const

export const CompactionSourceLabels = {
  employee: '员工单独设置',
  company: '企业默认',
  env: '平台环境变量默认',
  default: '平台内置默认',
}

/** The empty choice follows the next source. */
export type ProfileChoice = CompactionProfile | ''

const formatTokensK = (tokens: number) => `${Number((tokens / 1000).toFixed(1))}k`

export const compactionBudget = ({ thresholdRatio, retainTokens }: CompactionPolicy) =>
  `${formatTokensK(Math.floor(COMPACTION_CONTEXT_TOKENS * thresholdRatio))} / ${formatTokensK(retainTokens)}`

function matchCompactionProfile(policy: CompactionPolicy) {
  const fields = ['thresholdRatio', 'retainTokens', 'disablePruner'] as const
  const key = COMPACTION_PROFILE_KEYS.find((each) =>
    fields.every((field) => COMPACTION_POLICIES[each][field] === policy[field]),
  )
  return key && CompactionProfiles[key]
}

export const compactionProfileLabel = (policy: CompactionPolicy) =>
  `${matchCompactionProfile(policy)?.name ?? '自定义'}（${compactionBudget(policy)}）`
export const compactionTone = (policy: CompactionPolicy) => matchCompactionProfile(policy)?.tone ?? 'blue'

/** A company's panel and its employees' sections show each other's settings. */
export const announceCompactionChange = (companyId: string) =>
  window.dispatchEvent(new CustomEvent(COMPACTION_CHANGED_EVENT, { detail: { companyId } }))

export const useCompactionChanged = (companyId: string, reload: () => void) =>
  useWindowEvent(COMPACTION_CHANGED_EVENT, (event) => {
    if ((fieldsOf(fieldsOf(event).detail).companyId ?? companyId) === companyId) reload()
  })
