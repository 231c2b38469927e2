import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import type { Manifest, ManifestChunk } from 'vite'
import { expect } from 'vitest'
import type { PlatformCompanyDetail } from '@/core/api/platform/companies'
import { companies, conversations, people } from '../server/testing'
import { accessibilityFaults } from './browser'
import { openChat } from './chat'
import { startProduct } from './harness'
import { journey } from './journey'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const tab = (page: Page, name: string) => page.getByRole('tab', { name })
const operator = { as: people.operator, locale: 'zh-CN' } as const

journey(
  'a company is opened and given credits, each once although its answer is lost, and its owner arrives',
  async ({ open, server }) => {
    const page = await open({ ...operator, path: '/admin/companies' })
    await button(page, '开通企业').click()
    for (const name of ['半', '']) await page.getByLabel('企业名称').fill(name)
    await page.getByLabel('负责人邮箱').focus()
    await page.getByText('企业名称必填。').waitFor()
    await page.getByLabel('企业名称').fill('半亩茶园')
    await page.getByLabel('负责人邮箱').fill(people.withoutCompany.email)
    expect(await accessibilityFaults(page)).toEqual([])
    server.intercept('POST /admin/kovra/companies', { status: 504, stage: 'after', times: 1 })
    await button(page, '确认开通').click()
    await page.getByText('这是已开通企业的回执').waitFor()
    await page.getByRole('link', { name: '打开企业页' }).click()

    // The checklist offers it too, until the wallet has been read.
    const grant = button(page, '发放积分').first()
    await grant.click()
    await page.getByLabel('到期日期（不含）').fill('2099-12-31')
    await page.getByLabel('积分', { exact: true }).fill('1e3')
    expect(await button(page, '确认发放').isDisabled()).toBe(true)
    await page.getByLabel('积分', { exact: true }).fill('1000')
    const lost = server.intercept('POST /admin/kovra/companies/:id/credit-grants', { hold: true })
    await button(page, '确认发放').click()
    await lost.reached
    await page.reload()
    lost.release()
    await grant.click()
    await page.getByText('已入账 1000 积分').waitFor()
    await page.keyboard.press('Escape')
    await page.getByText('61,000', { exact: true }).waitFor()

    const link = server.app.outbox.newestFirst().find(({ to }) => to === people.withoutCompany.email)?.link ?? ''
    const owner = await server.signIn(people.withoutCompany.email)
    await owner.post(`/invitations/${link.split('/').at(-1)}/accept`)
    const workplace = await open({ as: people.withoutCompany })
    await workplace.getByTitle('Switch workspace').getByText('半亩茶园').waitFor()
    await tab(page, '日志').click()
    await page.getByRole('cell', { name: '认领企业负责人' }).waitFor()
  },
)

journey(
  'unsaved flags hold Back, a failed one stays pending, and a contract that moved is not overwritten',
  async ({ open, server }) => {
    const page = await open({ ...operator, path: '/admin' })
    await page.getByRole('link', { name: '全部企业' }).waitFor()
    await page.keyboard.press('Control+k')
    await page.getByRole('combobox').fill(companies.banshan)
    await page.getByRole('option').first().waitFor()
    await page.getByRole('combobox').dispatchEvent('keydown', { key: 'Enter', isComposing: true })
    await page.getByRole('combobox').press('Enter')
    await tab(page, '功能开关').click()
    const first = page.getByRole('switch', { name: '企业自建员工' })
    await first.scrollIntoViewIfNeeded()
    const place = await first.boundingBox()
    await first.click()
    await page.getByText('待确认的设置（1 项）').waitFor()
    expect((await first.boundingBox())?.y, 'still under the pointer').toBeCloseTo(place?.y ?? 0, -1)
    for (const name of ['工作回放', '需求库']) await page.getByRole('switch', { name }).click()
    expect(await accessibilityFaults(page)).toEqual([])
    await page.evaluate(() => history.back())
    await button(page, '取消').click()
    await page.waitForURL('**/flags')

    server.intercept('PUT /admin/kovra/companies/:id/flags/kovra_work_replay', {
      status: 503,
      body: { error: 'Not now' },
    })
    await button(page, '检查并保存').click()
    await button(page, '保存并生效').click()
    const outcome = page.getByText('已确认 2 项生效，1 项未达到所选设置，已保留待重试：工作回放：Not now')
    await outcome.waitFor()
    await button(page, '检查并保存').click()
    await button(page, '取消').click()
    await outcome.waitFor()
    await tab(page, '概览').click()
    await button(page, '放弃并离开').click()

    await button(page, '编辑权益').click()
    await page.getByLabel('数字员工席位').fill('7')
    await button(page, '查看改动并保存').click()
    const other = await server.signIn(people.operator.email)
    const address = `/admin/kovra/companies/${companies.banshan}`
    const { entitlement } = await other.get<PlatformCompanyDetail>(address)
    await other.put(`${address}/entitlement`, { ...entitlement, contractRef: 'KV-NEWER' })
    await button(page, '确认写入').click()
    await page.getByRole('cell', { name: 'KV-NEWER' }).waitFor()
    await button(page, '确认写入').click()
    await page.getByRole('definition').getByText('0 / 7').waitFor()

    await page.goBack()
    expect(await page.getByRole('combobox').inputValue()).toBe(companies.banshan)
  },
)

journey('on the phone a link under 更多 asks about unsaved changes, and reloads nothing', async ({ open, server }) => {
  const decomposition = server.app.db.decompositions.all().find(({ title }) => title === '首批数字员工')
  const page = await open({ ...operator, phone: true, path: `/admin/decompositions/${decomposition?.id}` })
  const title = page.getByLabel('拆解名称')
  await title.fill('第二批')
  await button(page, '更多').tap()
  await page.getByRole('dialog').getByRole('link', { name: '用户账号' }).tap()
  await button(page, '继续编辑').tap()
  expect(await title.inputValue()).toBe('第二批')
})

journey(
  'only a refusal says "no access", and lists and pages live in their address',
  async ({ browser, onTestFinished }) => {
    const { open, server, crashes, stop } = await startProduct({ layers: ['crowd'] }, browser)
    onTestFinished(stop)
    await (await open({ as: people.owner, path: '/admin' })).getByText('无权访问').waitFor()
    server.intercept('GET /admin/me', { status: 503, times: 1 })
    const page = await open({ ...operator, path: '/admin/companies?page=99' })
    await button(page, '重试').click()
    await page.waitForURL('**/companies?page=2')
    const titleTop = async () => (await page.getByRole('heading', { level: 1 }).boundingBox())?.y
    const listTop = await titleTop()
    await page.getByRole('row').nth(1).getByRole('cell').nth(1).click()
    const trail = page.getByRole('navigation', { name: '位置' })
    await trail.getByText('›').waitFor()
    expect(await titleTop()).toBe(listTop)
    await trail.getByRole('link').click()
    await page.getByText('第 2 / 2 页').waitFor()
    await page.getByLabel('搜索企业').fill('松间')
    await page.waitForURL(`**/companies?q=${encodeURIComponent('松间')}`)

    await page.goto(`${server.url}/admin/companies/${companies.songjian}/billing`)
    await page.getByRole('table', { name: '按数字员工' }).waitFor()
    expect(await accessibilityFaults(page)).toEqual([])

    await page.getByRole('link', { name: '用户账号' }).click()
    await button(page, '查看申请').click()
    const request = page.getByRole('group', { name: 'staff1@yunting.example' })
    for (const box of [0, 1]) await request.getByRole('checkbox').nth(box).check()
    await request.getByRole('button', { name: '核查完成，处理删除' }).click()
    await button(page, '确认删除个人账号').click()
    await page.getByText('待处理注销申请（2）').waitFor()

    await page.getByRole('link', { name: '运行观测' }).click()
    await button(page, '调用').click()
    await page.getByText('人民币 ¥').click()
    await page.locator('[aria-sort]', { hasText: '调用' }).waitFor()
    await page.getByRole('row', { name: 'kovra-' }).first().click()
    await page.getByRole('dialog').getByRole('article').first().waitFor()
    expect(crashes).toEqual([])
  },
)

journey('the console fetches no chat, and the workplace nothing of the console', async ({ open }) => {
  const manifest: Manifest = JSON.parse(readFileSync(new URL('../dist/.vite/manifest.json', import.meta.url), 'utf8'))
  const chunks = Object.values(manifest)
  const isChat = ({ name, src }: ManifestChunk) => name === 'workplace' || src?.startsWith('src/messaging/')
  const isConsole = ({ name, src }: ManifestChunk) => name === 'admin-app' || src?.startsWith('src/platform/')
  const fetchedBy = async (page: Page) => {
    const addresses = await page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name))
    return chunks.filter(({ file }) => addresses.some((address) => address.endsWith(file)))
  }

  const page = await open({ ...operator, path: `/admin/companies/${companies.songjian}` })
  await button(page, '编辑权益').waitFor()
  const fetched = await fetchedBy(page)
  expect(fetched.some(isConsole)).toBe(true)
  // Its other pages too, with all that they import.
  const needed = new Set([...fetched, ...chunks.filter(isConsole)])
  for (const { imports = [] } of needed) for (const key of imports) needed.add(manifest[key] as ManifestChunk)
  expect([...needed].filter(isChat)).toEqual([])

  const workplace = await open({ as: people.owner })
  await openChat(workplace, conversations.withMember)
  expect((await fetchedBy(workplace)).some(isChat)).toBe(true)
  expect((await fetchedBy(workplace)).filter(isConsole)).toEqual([])
})
