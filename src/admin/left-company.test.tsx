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

const press = (role: string, name: string | RegExp) => fireEvent.click(screen.getByRole(role, { name }))
function editPosition() {
  press('button', translate('org.edit'))
  press('button', translate('org.save'))
}

// Neither address names the company.
test.each([
  ['position', editPosition, 'GET /kovra/org', org],
  ['calling policy', () => press('switch', /摘要/), 'GET /kovra/phone/overview', { settings }],
])('a %s is not saved in a company that was changed to meanwhile', async (_, save, read, newest) => {
  render(
    <>
      <PositionsCard snapshot={org} busy={false} run={(save) => save().then(() => true)} readOnly={false} />
      <PhoneCallPolicy settings={settings} done={() => {}} open={() => {}} />
    </>,
  )
  save()
  const reading = await server.take(read)
  await switchCompany()
  await reading.answer(newest)
  expect(server.waiting()).toEqual([])
})
