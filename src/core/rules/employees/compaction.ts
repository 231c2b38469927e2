// When an employee's context is summarised, and how much of it stays word for word.

export interface CompactionPolicy {
  /** Of the context window. */
  thresholdRatio: number
  retainTokens: number
  disablePruner: boolean
}

export const COMPACTION_PROFILE_KEYS = ['economy', 'balanced', 'long_context', 'full_context'] as const
export type CompactionProfile = (typeof COMPACTION_PROFILE_KEYS)[number]

export const COMPACTION_POLICIES: Record<CompactionProfile, CompactionPolicy> = {
  economy: { thresholdRatio: 0.15, retainTokens: 20_000, disablePruner: true },
  balanced: { thresholdRatio: 0.25, retainTokens: 24_000, disablePruner: true },
  long_context: { thresholdRatio: 0.4, retainTokens: 32_000, disablePruner: true },
  full_context: { thresholdRatio: 0.8, retainTokens: 48_000, disablePruner: true },
}
