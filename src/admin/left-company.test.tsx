import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { PhoneSettings } from '@/core/api/channels/phone'
import type { OrgSnapshot } from '@/core/api/company/org'
import { translate } from '@/core/i18n'
import { holdRequests, switchCompany } from '@/core/stores/held-server.fixture'
import { PhoneCallPolicy } from './channels/phone/call-policy'
import { PositionsCard } from './org/positions-card'

const server = holdRequests()
const positions = [{ code: 'potter', name: 'Potter', blueprintId: null, archivedAt: null }]
const org = { positions, blueprints: [] as object[] } as OrgSnapshot
const settings = { summaryAllowed: false, memoryAllowed: false, inboundAi: false } as PhoneSettings

// Neither address names the company.
test.each([
  ['position', 'GET /kovra/org', org, ['org.edit', 'org.save']],
  ['calling policy', 'GET /kovra/phone/overview', { settings }, []],
] as const)('a %s is not saved in a company that was changed to meanwhile', async (_, read, newest, buttons) => {
  render(
    <>
      <PositionsCard snapshot={org} busy={false} run={(save) => save().then(() => true)} readOnly={false} />
      <PhoneCallPolicy settings={settings} done={() => {}} open={() => {}} />
    </>,
  )
  for (const key of buttons) fireEvent.click(screen.getByRole('button', { name: translate(key) }))
  if (buttons.length === 0) fireEvent.click(screen.getByRole('switch', { name: /摘要/ }))
  const reading = await server.take(read)
  await switchCompany()
  await reading.answer(newest)
  expect(server.waiting()).toEqual([])
})
