import { expect, test } from 'vitest'
import { normalizeDeliveries, normalizeRequirementContent, normalizeRequirementVersion } from './requirement-records'
import { diffRequirementVersions, requirementBlockOrder, requirementDeliveryState } from './requirements'

test('damaged content keeps what is valid, and extra blocks follow the standard ones', () => {
  const item = { id: 'a', text: 'Ask first', confirmed: 0, sources: [{ kind: 'call' }], alternatives: [{ by: 'u' }] }
  const content = normalizeRequirementContent({ risks: [item, { id: '' }, null], empty: [], flow: 'text' })
  expect(requirementBlockOrder(content)).toEqual(['flow', 'rules', 'exceptions', 'open', 'acceptance', 'risks'])
  expect([content.flow, content.risks]).toEqual([[], [{ id: 'a', text: 'Ask first', confirmed: true, sources: [] }]])
})

test.each([
  [{ confirmedVersion: 2 }, null],
  [{ confirmedVersion: 3 }, { version: 3 }],
  [{ confirmedVersion: 3, archived: true }, null],
  [{ confirmedVersion: null }, { version: null, reason: 'not_confirmed' }],
])('with version 2 delivered, %o offers %o', (standing, button) => {
  const requirement = { currentVersion: 3, archived: false, ...standing }
  const deliveries = normalizeDeliveries([{ version: '3' }, { version: 2 }, { version: 1 }])
  expect(requirementDeliveryState({ requirement, deliveries, permissions: { canDeliver: true } }).button).toEqual(
    button,
  )
})

test('a comparison goes by what the versions recorded, in either direction', () => {
  const rules = (...ids: string[]) => normalizeRequirementContent({ rules: ids.map((id) => ({ id, text: id })) })
  const [first, third] = [rules('gone', 'untouched', 'sure', 'edited'), rules('untouched', 'sure', 'edited', 'new')]
  const versions = [
    { version: 3, change: { summary: '', changed: ['new'], confirmed: ['edited', 'sure'], removed: ['brief'] } },
    { version: 2, change: { summary: '', added: ['new', 'brief'], changed: ['edited'], removed: ['gone'] } },
    { version: 1, change: { summary: '', added: ['untouched'] } },
  ].flatMap((version) => normalizeRequirementVersion(version) ?? [])
  const entries = diffRequirementVersions(versions, 1, 3, first, third)
  expect(entries.map(({ id, kind }) => `${id} ${kind}`)).toEqual([
    'sure confirmed',
    'edited changed',
    'new added',
    'gone removed',
  ])
  expect(diffRequirementVersions(versions, 3, 1, third, first)).toEqual(entries)
})
