import type { FeatureStatus, FeatureSummary, Release, ReleaseAction } from '../../api/work/shipping'

export const SHIPPING_LEVELS = ['critical', 'high', 'medium', 'low'] as const
export const INVARIANT_KINDS = [
  'behavior',
  'architecture',
  'data',
  'security',
  'performance',
  'ux',
  'operability',
] as const
export const VERIFICATION_METHODS = [
  'user_path',
  'property',
  'trace',
  'data_reconciliation',
  'design_qa',
  'security',
  'performance',
  'release_note',
] as const
export const RELEASE_ENVIRONMENTS = ['staging', 'canary', 'production'] as const

export const SHIPPING_STATUS_KEYS = {
  draft: 'ship.statusDraft',
  contract: 'ship.statusContract',
  building: 'ship.statusBuilding',
  verifying: 'ship.statusVerifying',
  ready: 'ship.statusReady',
  releasing: 'ship.statusReleasing',
  watching: 'ship.statusWatching',
  learned: 'ship.statusLearned',
  paused: 'ship.statusPaused',
  archived: 'ship.statusArchived',
} as const

const NEXT_SHIPPING_STATUS: Partial<Record<FeatureStatus, FeatureStatus>> = {
  draft: 'contract',
  contract: 'building',
  building: 'verifying',
  verifying: 'ready',
  ready: 'releasing',
  releasing: 'watching',
  watching: 'learned',
  learned: 'building',
}

/** A feature that is ready or releasing is moved by its releases, not by a person. */
export const offeredMove = (status: FeatureStatus) =>
  status === 'ready' || status === 'releasing' ? undefined : NEXT_SHIPPING_STATUS[status]

export const isReadbackOpen = ({ status, environment, readbackStatus }: Release) =>
  status === 'succeeded' &&
  environment === 'production' &&
  (readbackStatus === 'pending' || readbackStatus === 'overdue')

export function releaseActionsFor(release: Release): ReleaseAction['action'][] {
  if (release.status === 'planned') return ['approve']
  if (release.status === 'approved') return ['start']
  if (release.status === 'running') return ['succeed', 'fail']
  if (isReadbackOpen(release)) return ['readback_pass', 'readback_fail', 'rollback']
  return release.status === 'succeeded' ? ['rollback'] : []
}

export const needsNote = (action: ReleaseAction['action']) => action !== 'approve' && action !== 'start'

export const evidencePercent = ({ passedSquares, requiredSquares }: FeatureSummary) =>
  requiredSquares ? Math.round((passedSquares / requiredSquares) * 100) : 0

export const isSevere = (level: string) => level === 'critical' || level === 'high'
