// The ways to choose a kind of call, and the choice that a device remembers for each employee.
import type { LiveScene } from '@/core/api/live/live-calls'
import type { Requirement } from '@/core/api/live/requirements'
import { INTERVIEW_SCENE } from '@/core/rules/live/live-call'
import { DEFAULT_PACK_ID } from '@/core/rules/live/notes'
import { collapseSpaces, lookUp, nonEmptyText, parseJsonRecord } from '@/core/rules/values'
import { readStored, writeStored } from '@/core/storage'
import type { SceneChoice } from './scenes'

export const FREE_CALL_CHOICE: SceneChoice = { scene: null, pack: null }
const SCENE_CHOICE_KEY_PREFIX = 'kovra.live.sceneChoice.'

export const hasPackChoice = ({ packs }: LiveScene) => packs.length > 1
export const isInterviewWithPacks = ({ id, packs }: LiveScene) => id === INTERVIEW_SCENE && packs.length > 0
export const sceneHasPack = ({ packs }: LiveScene, packId: string | null) => packs.some(({ id }) => id === packId)

export const defaultPackId = (scene: LiveScene) =>
  sceneHasPack(scene, DEFAULT_PACK_ID) ? DEFAULT_PACK_ID : (scene.packs[0]?.id ?? null)

export const packHintKey = (packId: string) =>
  lookUp({ general: 'live.pick.packHintGeneral', 'order-entry': 'live.pick.packHintOrderEntry' } as const, packId)

export const sceneChoice = (scene: LiveScene): SceneChoice => ({
  scene: scene.id,
  pack: hasPackChoice(scene) ? null : (scene.packs[0]?.id ?? null),
})

export const interviewChoice = (scene: LiveScene, { pack, topic }: { pack: string | null; topic: string }) => ({
  scene: scene.id,
  pack: sceneHasPack(scene, pack) ? pack : defaultPackId(scene),
  topic: collapseSpaces(topic) || undefined,
})

export const requirementInterviewChoice = ({ id, pack }: Requirement): SceneChoice => ({
  scene: INTERVIEW_SCENE,
  pack: pack.id || null,
  requirementId: id,
})

export function resumeChoice(scene: LiveScene): SceneChoice {
  if (!scene.resumable) return sceneChoice(scene)
  const { pack, callId, endedAt } = scene.resumable
  return { scene: scene.id, pack: pack.id, resumeFrom: callId, resumeEndedAt: endedAt }
}

export const resumableInterview = (scenes: readonly LiveScene[] | undefined) =>
  scenes?.find(({ id, resumable }) => id === INTERVIEW_SCENE && resumable)

/** An interview that can be carried on comes before what was chosen last time. */
export function defaultSceneChoice(scenes: readonly LiveScene[], remembered: SceneChoice | null): SceneChoice {
  const unfinished = scenes.find(({ resumable }) => resumable)
  if (unfinished) return resumeChoice(unfinished)
  const scene = scenes.find(({ id }) => id === remembered?.scene)
  if (!scene || !remembered) return FREE_CALL_CHOICE
  return sceneHasPack(scene, remembered.pack) ? remembered : sceneChoice(scene)
}

export const rememberSceneChoice = (agentId: string, { scene, pack }: SceneChoice) =>
  writeStored(SCENE_CHOICE_KEY_PREFIX + agentId, JSON.stringify({ scene, pack }))

export function readSceneChoice(agentId: string): SceneChoice | null {
  const stored = parseJsonRecord(readStored(SCENE_CHOICE_KEY_PREFIX + agentId))
  const scene = nonEmptyText(stored?.scene)
  return stored && { scene, pack: scene && nonEmptyText(stored.pack) }
}
