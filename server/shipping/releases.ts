import type { FeatureStatus, ReleaseAction } from '@/core/api/work/shipping'
import { needsNote, RELEASE_ENVIRONMENTS, releaseActionsFor } from '@/core/rules/work/shipping'
import { conflict, found, refused } from '../http/refusal'
import { newId } from '../ids'
import { DAY, fromNow, now } from '../time'
import { changing, readEvidence, withChanged } from './features'
import type { FeatureRecord, ReleaseRecord } from './records'

type Action = ReleaseAction['action']

const EFFECTS: Record<Action, Partial<ReleaseRecord>> = {
  approve: { status: 'approved' },
  start: { status: 'running' },
  succeed: { status: 'succeeded' },
  fail: { status: 'failed' },
  rollback: { status: 'rolled_back', readbackDueAt: null, readbackStatus: null },
  readback_pass: { readbackStatus: 'passed' },
  readback_fail: { readbackStatus: 'failed' },
}

function requireGate(feature: FeatureRecord, release: ReleaseRecord): void {
  if (!['ready', 'releasing', 'watching'].includes(feature.status)) throw refused('not_ready_to_release')
  if (release.environment !== 'production') return
  if (!feature.releases.some(({ environment, status }) => environment !== 'production' && status === 'succeeded'))
    throw refused('staging_first')
  if (!release.releaseNotes || !release.rollbackPlan || release.baseline.length === 0)
    throw refused('release_incomplete')
}

function statusAfter(status: FeatureStatus, action: Action, isProduction: boolean): FeatureStatus {
  if (action === 'start' && status === 'ready') return 'releasing'
  if (action === 'succeed' && isProduction) return 'watching'
  return action === 'rollback' && isProduction && status === 'watching' ? 'releasing' : status
}

export const releaseRoutes = [
  changing('POST /shipping/features/:id/releases', ({ body }, { releases }) => ({
    releases: [
      ...releases,
      {
        id: newId('release-'),
        environment: body.oneOf('environment', RELEASE_ENVIRONMENTS),
        version: body.optionalText('version', 100),
        commitSha: body.optionalText('commitSha', 100),
        releaseNotes: body.optionalText('releaseNotes', 8000) ?? '',
        rollbackPlan: body.optionalText('rollbackPlan', 8000) ?? '',
        baseline: body.objects('baseline').map((entry) => entry.text('metric')),
        status: 'planned',
        readbackStatus: null,
        readbackDueAt: null,
        log: [],
      },
    ],
  })),
  changing('POST /shipping/features/:id/releases/:releaseId/action', (call, feature) => {
    const { body } = call
    const release = found(
      feature.releases.find(({ id }) => id === call.param('releaseId')),
      'Release',
    )
    const action = releaseActionsFor(release).find((each) => each === body.text('action'))
    if (!action) throw conflict(`That cannot be done to a release that is ${release.status}`)
    const note = readEvidence(call)[0]?.note ?? body.optionalText('reason') ?? body.optionalText('note') ?? ''
    if (!needsNote(action)) requireGate(feature, release)
    else if (!note) throw refused('evidence_missing')
    const isProduction = release.environment === 'production'
    return {
      status: statusAfter(feature.status, action, isProduction),
      releases: withChanged(feature.releases, release.id, ({ log }) => ({
        ...EFFECTS[action],
        ...(action === 'succeed' && isProduction && { readbackStatus: 'pending', readbackDueAt: fromNow(DAY) }),
        log: [...log, { action, note, capturedAt: now() }],
      })),
    }
  }),
]
