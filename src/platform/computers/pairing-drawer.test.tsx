import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { PlatformComputer } from '@/core/api/platform/fleet'
import { PlatformAdminApi } from '../api'
import { useConsoleAction } from '../shared/hooks'
import { PairingDrawer, type PairingForm } from './pairing-drawer'

const computer = (id: string, status: PlatformComputer['status']): PlatformComputer => ({
  id,
  status,
  name: id,
  kind: 'local',
})
const [mac, lateMac, other] = [computer('mac', 'offline'), computer('mac', 'online'), computer('other', 'online')]

function Drawer({ purpose, computers }: Pick<PairingForm, 'purpose'> & { computers: PlatformComputer[] }) {
  const form: PairingForm = { purpose, computerKind: 'local', computerId: 'mac', label: '' }
  const nothing = () => {}
  const handlers = { onEdit: nothing, onReload: nothing, onClose: nothing }
  return <PairingDrawer companyId="" computers={computers} form={form} action={useConsoleAction()} {...handlers} />
}

test.each([
  ['a new computer', 'add', [mac], [lateMac], [lateMac, other]],
  ['the computer that comes back', 'repair', [mac], [mac, other], [lateMac, other]],
] as const)('a code is gone once it was used by %s', async (_, purpose, before, meanwhile, after) => {
  vi.spyOn(PlatformAdminApi, 'pairingCode').mockResolvedValue({ code: 'ONCE-1234', expiresInSeconds: 600 })
  const { rerender } = render(<Drawer purpose={purpose} computers={[...before]} />)
  fireEvent.click(screen.getByRole('button', { name: '签发配对码' }))
  await screen.findByText('ONCE-1234')
  rerender(<Drawer purpose={purpose} computers={[...meanwhile]} />)
  screen.getByText('ONCE-1234')
  rerender(<Drawer purpose={purpose} computers={[...after]} />)
  expect(screen.queryByText('ONCE-1234')).toBeNull()
})
