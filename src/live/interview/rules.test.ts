import { expect, test } from 'vitest'
import { ApiError } from '@/core/transport/api-error'
import { normalizeCallScene } from '../interview-records'
import { defaultSceneChoice } from '../scene-choices'
import { normalizeScenes } from '../scenes'
import { classifySceneError, workItemButtonState } from './draft-rules'

test.each([
  [{ status: 'ready', version: 2 }, {}, 'enabled'],
  [{ status: 'ready', version: 2 }, { saving: true }, 'saving'],
  [{ status: 'ready', version: 1 }, {}, 'draftOutdated'],
  [{ status: 'pending' }, {}, 'draftPending'],
  [{ status: 'failed' }, {}, 'draftMissing'],
  [{}, { callEnded: false }, 'callNotEnded'],
  [{ status: 'ready', version: 2 }, { isStarter: false }, 'hidden'],
])('a draft %j with %j makes the work item %s', (requirements, facts, state) => {
  const scene = normalizeCallScene({ scene: 'interview', state: { version: 2, pack: { id: 'general' } }, requirements })
  expect(workItemButtonState({ scene, isStarter: true, callEnded: true, saving: false, ...facts })).toBe(state)
})

test.each([
  [new ApiError('Changed', 409, 'stale_version'), 'stale_version'],
  [new Error('continued (409)'), 'continued'],
  [new ApiError('No', 403, 'other'), 'forbidden'],
  [new TypeError('Failed to fetch'), 'network'],
  ['other', 'unknown'],
])('%s is %s', (error, code) => expect(classifySceneError(error)).toBe(code))

test.each([
  [null, { scene: 'drill', pack: 'b' }, { scene: 'drill', pack: 'b' }],
  [null, { scene: 'drill', pack: 'gone' }, { scene: 'drill', pack: null }],
  [null, { scene: 'gone', pack: null }, { scene: null }],
  [{ callId: 'last', pack: { id: 'general' } }, { scene: 'drill', pack: 'b' }, { resumeFrom: 'last' }],
])('with %j to resume and %j remembered, the picker begins on %j', (resumable, remembered, choice) => {
  const scenes = normalizeScenes({
    scenes: [
      { id: 'drill', packs: [{ id: 'a' }, { id: 'b' }] },
      { id: 'interview', resumable },
    ],
  })
  expect(defaultSceneChoice(scenes, remembered)).toMatchObject(choice)
})
