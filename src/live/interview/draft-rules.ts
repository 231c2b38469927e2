// Where an interview's draft stands, and what may be done with it.
import type { CallScene } from '@/core/api/live/interviews'
import { fieldsOf, isOneOf, isString, stringOrEmpty } from '@/core/rules/values'

export function draftPhase(scene: CallScene | null) {
  if (!scene) return 'loading'
  const { status = 'none', version = null } = scene.requirements ?? {}
  return status === 'ready' && scene.state && version !== null && version !== scene.state.version ? 'outdated' : status
}

const isContinuedCall = (scene: CallScene | null) => Boolean(scene?.continuedBy)

export interface DraftFacts {
  scene: CallScene | null
  isStarter: boolean
  callEnded: boolean
}

export const canEditNotes = ({ scene, isStarter, callEnded }: DraftFacts) =>
  isStarter && callEnded && !isContinuedCall(scene)

export const canRegenerateDraft = (facts: DraftFacts) =>
  canEditNotes(facts) && ['failed', 'outdated', 'none'].includes(draftPhase(facts.scene))

export function workItemButtonState({ scene, isStarter, callEnded, saving }: DraftFacts & { saving: boolean }) {
  const phase = draftPhase(scene)
  if (!isStarter || !scene || isContinuedCall(scene)) return 'hidden'
  if (scene.workItem) return 'open'
  if (!callEnded) return 'callNotEnded'
  if (phase === 'pending') return 'draftPending'
  if (phase === 'outdated') return 'draftOutdated'
  if (phase !== 'ready') return 'draftMissing'
  return saving ? 'saving' : 'enabled'
}

export const workItemFollowsDraft = (scene: CallScene) =>
  scene.workItem !== null && ['outdated', 'pending'].includes(draftPhase(scene))

const SCENE_ERROR_CODES = [
  ...(['requirements_disabled', 'requirement_unavailable', 'scene_unavailable', 'resume_unavailable'] as const),
  ...(['stale_version', 'invalid_notes', 'continued', 'not_ready', 'not_ended'] as const),
  ...(['forbidden', 'not_found', 'network', 'timeout', 'offline'] as const),
]

export function classifySceneError(error: unknown) {
  const { code, message, status, name } = fieldsOf(error)
  const word = /^([a-z_]+)( \(\d{3}\))?$/.exec(stringOrEmpty(message).trim())?.[1]
  for (const each of isString(error) ? [error] : [code, word]) if (isOneOf(SCENE_ERROR_CODES, each)) return each
  if (status === 403) return 'forbidden'
  if (status === 404) return 'not_found'
  return typeof status !== 'number' && (name === 'TypeError' || name === 'AbortError') ? 'network' : 'unknown'
}

export const sceneErrorKey = (code: ReturnType<typeof classifySceneError>) => `live.scene.err.${code}` as const
