import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { ApiComputer } from '@/core/api/computers/computers'
import type { CompanyConnection } from '@/core/api/inbox/connections'
import { companies, computers, employees, people } from '../server/testing'
import { accessibilityFaults } from './browser'
import { journey } from './journey'

const operator = { as: people.operator, locale: 'zh-CN' } as const
const COMPANY = `/admin/companies/${companies.songjian}`

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const row = (page: Page, name: string) => page.getByRole('row', { name })

async function choose(page: Page, field: string, option: string) {
  await page.getByRole('combobox', { name: field, exact: true }).click()
  await page.getByRole('option', { name: option }).click()
}

async function fromMenu(page: Page, menu: string, item: string) {
  await page.getByRole('button', { name: menu }).click()
  await page.getByRole('menuitem', { name: item }).click()
}

journey(
  'a VM is opened once although its answer is lost, and the company gets its computer',
  async ({ open, server }) => {
    const page = await open({ ...operator, path: `${COMPANY}/computers` })
    await button(page, '开虚拟机').click()
    await choose(page, '宿主', '机房主机')
    await choose(page, '模板', '客户服务专员')
    await page.getByLabel('员工名').fill('小满')
    server.intercept('POST /admin/kovra/companies/:id/vms', { status: 504, stage: 'after', times: 1 })
    await button(page, '开通').click()
    await page.getByRole('dialog').getByRole('alert').waitFor()
    const owner = await server.signIn(people.owner.email)
    const opened = async () => (await owner.get<ApiComputer[]>('/computers')).filter(({ name }) => name === '小满')
    await expect.poll(opened).toHaveLength(1)
    await button(page, '开通').click()

    const guest = page.getByRole('table', { name: '电脑', exact: true }).getByRole('row', { name: '小满' })
    await guest.waitFor()
    expect(server.app.db.vms.all().filter(({ employeeName }) => employeeName === '小满')).toHaveLength(1)
    expect(await accessibilityFaults(page)).toEqual([])
    await guest.getByRole('link', { name: '详情' }).click()
    await button(page, '机房主机').click()
    await page.getByText('当前查看：宿主电脑').waitFor()
    expect(await accessibilityFaults(page, { within: '[role=dialog]' })).toEqual([])
  },
)

journey('a release is registered, published and withdrawn, and its computer goes back', async ({ open, server }) => {
  const installed = () => server.app.db.installations.by('computer', computers.dedicated)[0]?.installedVersion
  const page = await open({ ...operator, path: '/admin/components' })
  await page.getByRole('link', { name: '珂沃微信' }).click()
  await button(page, '登记新版本').click()
  const folder = await page.getByLabel('清单地址').inputValue()
  for (const [version, answer] of [
    ['0.3.1', 'bad_signature'],
    ['0.3.0', '已登记 0.3.0'],
  ] as const) {
    await page.getByLabel('清单地址').fill(`${folder}${version}/manifest.json`)
    await button(page, '读取、校验并登记').click()
    await page.getByText(answer).waitFor()
  }

  await fromMenu(page, '0.3.0（', '发布到电脑')
  await page.getByLabel('发布到 客服 Mac').check()
  await page.getByLabel('发布到 摄影棚电脑').check()
  await button(page, '发布前检查').click()
  await row(page, '摄影棚电脑').getByText('运行环境太旧').waitFor()
  expect(await accessibilityFaults(page, { within: '[role=dialog]' })).toEqual([])
  await button(page, '发布到 1 台').click()
  await expect.poll(installed).toBe('0.3.0')

  await fromMenu(page, '0.3.0（', '撤回')
  await page.getByText('回退目标为 0.2.2').waitFor()
  await page.getByLabel('撤回原因').fill('启动时崩溃')
  await button(page, '撤回这个版本').click()
  await expect.poll(installed).toBe('0.2.2')
  await button(page, '刷新').click()
  await page.getByRole('tab', { name: '电脑' }).click()
  await row(page, '客服 Mac').getByText('已是回退目标版本').waitFor()
})

journey('an app is bound despite lost answers, and tools that were off stay off', async ({ open, server }) => {
  const page = await open({ ...operator, path: '/admin/remote-mcp' })
  const { origin } = new URL(page.url())
  const address = `${origin}/api/examples/mcp`
  for (const name of ['售后', '工单']) {
    await page.getByRole('button', { name: '自定义远程 MCP' }).click()
    await page.getByLabel('mcpServers').fill(JSON.stringify({ mcpServers: { [name]: { url: address } } }))
    await button(page, '解析 JSON 填入').click()
    await button(page, '连接并拉取工具列表').click()
    await choose(page, '更新工单的权限分级', '只读')
    await button(page, '确认上架并开放给企业绑定').click()
    await page.getByRole('region', { name: `${name} v1` }).waitFor()
  }
  expect(await accessibilityFaults(page)).toEqual([])

  await page.goto(`${origin}${COMPANY}/connections`)
  await choose(page, '连接器定义', '工单')
  await page.getByLabel('名称').fill('客服台')
  await page.getByLabel('地址').fill(address)
  await button(page, '创建连接').click()
  await row(page, '客服台').getByRole('button', { name: '添加绑定' }).click()
  await choose(page, '员工', employees.gatedPending.name)
  await page.getByRole('group', { name: '只读工具' }).getByRole('button', { name: '全选' }).click()
  expect(await accessibilityFaults(page, { within: '[role=dialog]' })).toEqual([])
  // In another window, after this one has loaded.
  const { id } = employees.gatedPending
  const colleague = await server.signIn(people.operator.email)
  await colleague.put(`/admin/kovra/employees/${id}/disabled-tools`, { disabledTools: ['image'] })
  for (const [request, drop] of [
    ['POST /admin/kovra/connections/:id/bindings', 'after'],
    ['PUT /admin/kovra/employees/:id/disabled-tools', 'before'],
  ] as const) {
    const lost = server.intercept(request, { drop, times: 1 })
    await button(page, '建立绑定').click()
    await lost.reached
  }
  await button(page, '建立绑定').click()
  await page.getByRole('dialog').getByText('3 个工具（均只读）').waitFor()
  await expect.poll(() => server.app.db.employees.get(id)?.config.disabledTools).toEqual(['image', 'web'])

  const owner = await server.signIn(people.owner.email)
  const { connections } = await owner.get<{ connections: CompanyConnection[] }>('/kovra/connections')
  expect(connections.at(-1)).toMatchObject({ name: '客服台', status: 'pending_auth', bindings: [{ agentId: id }] })
})

journey('one long word in every name scrolls no list sideways', async ({ open, server }) => {
  const name = 'Supercalifragilisticexpialidocious_Antidisestablishmentarianism'
  const { employees: staff, computers: machines, connections } = server.app.db
  server.write(() => {
    for (const each of staff.all()) staff.update(each, { name })
    for (const each of machines.all()) machines.update(each, { name })
    for (const each of connections.all()) connections.update(each, { name })
  })
  const page = await open({
    ...operator,
    context: { viewport: { width: 1024, height: 768 } },
    path: '/admin/employees',
  })
  const { origin } = new URL(page.url())
  for (const path of ['/admin/employees', `${COMPANY}/employees`, `${COMPANY}/computers`, `${COMPANY}/connections`]) {
    await page.goto(origin + path)
    await page.getByRole('row', { name }).first().waitFor()
    const tooWide = await page
      .locator('.kv-table-frame')
      .evaluateAll((frames) => frames.filter((frame) => frame.scrollWidth > frame.clientWidth).length)
    expect([path, tooWide]).toEqual([path, 0])
  }
})
