import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { PlatformAdminApi } from '../api'
import { useAction } from '../shared/hooks'
import { PairingDrawer, type PairingForm } from './pairing-drawer'

function Drawer() {
  const [form, setForm] = useState<PairingForm>({ purpose: 'add', computerKind: 'local', computerId: '', label: '' })
  const handlers = { onEdit: setForm, onChanged() {}, onClose() {} }
  return <PairingDrawer companyId="" computers={[]} form={form} action={useAction()} {...handlers} />
}

test('a code goes with its purpose, and stays when the same one is chosen again', async () => {
  vi.spyOn(PlatformAdminApi, 'pairingCode').mockResolvedValue({ code: 'ONCE-1234', expiresInSeconds: 600 })
  render(<Drawer />)
  fireEvent.click(screen.getByRole('button', { name: '签发配对码' }))
  await screen.findByText('ONCE-1234')
  async function choose(purpose: string) {
    fireEvent.click(screen.getByRole('combobox', { name: '用途' }))
    fireEvent.click(await screen.findByRole('option', { name: purpose }))
  }
  await choose('新增电脑')
  screen.getByText('ONCE-1234')
  await choose('重新连接原电脑')
  expect(screen.queryByText('ONCE-1234')).toBeNull()
})
