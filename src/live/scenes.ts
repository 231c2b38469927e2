// The kinds of call that an employee offers, and a person's choice among them.
import type { CallRequest, LiveScene, ResumableCall, SceneOptions } from '@/core/api/live/live-calls'
import {
  collapseSpaces,
  countOrZero,
  fieldsOf,
  nonEmptyText,
  readList,
  stringOrEmpty,
  trimmedOrNull,
} from '@/core/rules/values'
import { normalizeInterviewPack } from './interview-records'

export const SCENES_WAIT_MS = 1500

export interface SceneChoice {
  /** None for a free call. */
  scene: string | null
  pack: string | null
  topic?: string
  resumeFrom?: string
  resumeEndedAt?: string | null
  requirementId?: string
  newRequirement?: true
  improveAgentId?: string
}

function normalizeResumableCall(value: unknown): ResumableCall | null {
  const fields = fieldsOf(value)
  const [callId, pack] = [nonEmptyText(fields.callId), normalizeInterviewPack(fields.pack)]
  if (!callId || !pack) return null
  const count = (name: string) => countOrZero(fieldsOf(fields.counts)[name])
  return {
    callId,
    pack,
    endedAt: nonEmptyText(fields.endedAt),
    topic: trimmedOrNull(fields.topic),
    counts: {
      rules: count('rules'),
      exceptions: count('exceptions'),
      open: count('open'),
      covered: count('covered'),
      todo: count('todo'),
    },
  }
}

export const normalizeScenes = (answer: unknown) =>
  readList(fieldsOf(answer).scenes, (entry): LiveScene | null => {
    const fields = fieldsOf(entry)
    const id = nonEmptyText(fields.id)
    if (!id) return null
    return {
      id,
      label: nonEmptyText(fields.label) ?? id,
      description: stringOrEmpty(fields.description),
      packs: readList(fields.packs, normalizeInterviewPack),
      resumable: normalizeResumableCall(fields.resumable),
      ...(fields.requirements === true && { requirements: true }),
    }
  })

export const hasScenes = (scenes: readonly LiveScene[] | undefined) => Boolean(scenes?.length)

function optionsOf({ pack, topic, resumeFrom, requirementId, newRequirement, improveAgentId }: SceneChoice) {
  const improvement = improveAgentId && !resumeFrom && { improveAgentId }
  if (requirementId) return { requirementId, ...improvement }
  const collapsed = collapseSpaces(topic ?? '')
  return {
    ...(pack && { pack }),
    ...(resumeFrom ? { resumeFrom } : collapsed && { topic: collapsed }),
    ...(newRequirement && !resumeFrom && { newRequirement: {} }),
    ...improvement,
  }
}

export function buildSceneOptions(choice: SceneChoice | null): Pick<CallRequest, 'scene' | 'sceneOptions'> {
  if (!choice?.scene) return { scene: null }
  const sceneOptions: SceneOptions = optionsOf(choice)
  return { scene: choice.scene, ...(Object.keys(sceneOptions).length > 0 && { sceneOptions }) }
}

export function waitAtMost<Value>(promise: Promise<Value>, milliseconds: number): Promise<Value | 'timeout'> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, milliseconds, 'timeout')
    void promise.then(resolve, () => resolve('timeout')).finally(() => clearTimeout(timer))
  })
}
