import { expect } from 'vitest'
import type { OrgSnapshot } from '@/core/api/company/org'
import { departments } from '../testing'
import { test } from '../testing/fixture'

test('an archived department gives up its name, and comes back only where there is room for it', async ({ admin }) => {
  const at = (id: string) => `/kovra/org/departments/${id}`
  const archive = (id: string, archived: boolean) => admin.post(`${at(id)}/archive`, { archived })
  const all = async () => (await admin.get<OrgSnapshot>('/kovra/org')).departments
  const glazes = (await all()).find(({ id }) => id === departments.glazes)

  await archive(departments.glazes, true)
  await admin.post('/kovra/org/departments', { name: glazes?.name, parentId: departments.kilns })
  await expect(archive(departments.glazes, false)).rejects.toMatchObject({ code: 'department_name_taken' })

  const heir = (await all()).find(({ name, archivedAt }) => name === glazes?.name && !archivedAt)
  await admin.patch(at(heir?.id ?? ''), { parentId: null })
  await archive(departments.glazes, false)
  expect(await all()).toEqual(expect.arrayContaining([glazes, { ...heir, parentId: null }]))
})
