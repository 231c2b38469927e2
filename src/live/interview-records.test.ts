import { expect, test } from 'vitest'
import { normalizeCallScene } from './interview-records'

const notes = { version: 3, pack: { id: 'general' } }

test.each([
  [
    'a topic cleared by hand stays manual',
    { topic: ' ', topicSource: 'manual' },
    { topic: null, topicSource: 'manual' },
  ],
  ['a topic of unknown origin was given', { topic: 'Orders', topicSource: 'new' }, { topicSource: 'given' }],
  [
    'a note needs an id',
    { rules: [{ text: 'a' }, { id: 'r', text: 'b', source: [1, 'x'] }] },
    { rules: [{ id: 'r', source: [1] }] },
  ],
  ['a probe needs a known status', { probes: [{ id: 'p', text: 'Returns?', status: 'new' }] }, { probes: [] }],
])('%s', (_, sent, state) => {
  expect(normalizeCallScene({ scene: 'interview', state: { ...notes, ...sent } }).state).toMatchObject(state)
})

test('only an interview has notes, and only a ready draft is shown', () => {
  const scene = normalizeCallScene({
    scene: 'other',
    state: notes,
    requirements: { status: 'failed', error: 'new', draft: {} },
  })
  expect(scene).toMatchObject({ state: null, requirements: { error: 'failed', draft: null } })
})
