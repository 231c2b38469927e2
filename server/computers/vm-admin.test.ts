import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from 'vitest'
import type { VmAdminList } from '@/core/api/computers/vm-admin'
import { computers, vms } from '../seed/handles'
import { JOURNAL } from '../store/data-folder'
import { test } from '../testing/fixture'
import { setComputerStatus } from './computers'

const address = `/kovra/vms/${vms.mac}/admin-credentials`

test('a password is set once for each request, sealed on disk, and each look at it is audited', async ({
  server,
  owner,
}) => {
  const password = 'a long typed password'
  const set = (requestId: string, settings: object) => owner.post(address, { requestId, settings })
  const state = async () => (await owner.get<VmAdminList>('/kovra/vm-admin-credentials')).vms[0]?.credential?.state
  for (const [settings, code] of [
    [{ username: 'root' }, 'invalid_vm_admin_settings'],
    [{ username: 'kovra-admin', password: '密'.repeat(50) }, 'invalid_vm_admin_settings'],
    [{ username: 'another' }, 'vm_admin_username_locked'],
  ] as const)
    await expect(set('refused', settings)).rejects.toMatchObject({ code })

  await set('first', { username: 'kovra-admin', password })
  await set('first', { username: 'kovra-admin', password })
  await expect.poll(state).toBe('ready')
  expect(await owner.post(`${address}/reveal`, {})).toMatchObject({ password })
  expect(readFileSync(join(server.dataDir, JOURNAL), 'utf8')).not.toContain(password)
  const kinds = server.app.db.audit
    .all()
    .filter(({ objectId }) => objectId === vms.mac)
    .map(({ kind }) => kind)
  expect(kinds).toEqual(['vm_admin_requested', 'vm_admin_applied', 'vm_admin_revealed'])

  server.write(() => setComputerStatus(server.app, { id: computers.vmHost }, 'offline'))
  await set('second', { username: 'kovra-admin' })
  await expect(owner.post(`${address}/reveal`, {})).rejects.toMatchObject({ code: 'vm_admin_not_ready' })
  await expect(set('third', { username: 'kovra-admin' })).rejects.toMatchObject({ code: 'vm_admin_pending' })
})
