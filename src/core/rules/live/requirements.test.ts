import { expect, test } from 'vitest'
import { normalizeDeliveries, normalizeRequirementContent } from './requirement-records'
import { requirementBlockOrder, requirementDeliveryState } from './requirements'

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
