import { spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Page } from 'playwright-core'
import { expect, onTestFinished } from 'vitest'
import { createHelperStandIn } from '@/computers/this-computer/stand-in/helper'
import { helperStates, type StateName, type System } from '@/computers/this-computer/stand-in/states'
import type { ApiComputer } from '@/core/api/computers/computers'
import type { ComputerHelper, ComputerHelperStatus } from '@/core/device/computer-helper'
import { companies, computers, employees, people, type TestServer } from '../server/testing'
import { accessibilityFaults } from './browser'
import { journey } from './journey'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** The helper runs outside the page, as in the desktop app. A journey may replace or delete its members. */
function desktopApp(server: TestServer, os: System, state: StateName, more?: Partial<ComputerHelperStatus>) {
  const standIn = createHelperStandIn(os, { ...(helperStates(os)[state] as ComputerHelperStatus), ...more }, server.url)
  const helper: Partial<ComputerHelper> = standIn.helper
  const calls: [keyof ComputerHelper, unknown][] = []
  onTestFinished(standIn.quit)
  async function prepare(page: Page) {
    await page.exposeFunction('callHelper', (name: keyof ComputerHelper, request: never) => {
      calls.push([name, request])
      return helper[name]?.(request)
    })
    await page.addInitScript(`window.mirvox = { isDesktop: true, platform: '${os}', computerHelper:
      Object.fromEntries(${JSON.stringify(Object.keys(helper))}.map((name) => [name, (request) => callHelper(name, request)])) }`)
  }
  return {
    helper,
    prepare,
    sent: (member: keyof ComputerHelper) => calls.filter(([name]) => name === member).map(([, request]) => request),
  }
}

function pairingCommand(command: string, server: TestServer) {
  const words = command.split(' ').slice(1)
  const child = spawn(process.execPath, ['--import', 'tsx', 'scripts/kovra-agent.ts', ...words], {
    env: { PORT: new URL(server.url).port },
  })
  onTestFinished(() => void child.kill('SIGKILL'))
  return child
}

const ownComputers = async (server: TestServer) =>
  (await (await server.signIn(people.englishOwner.email)).get<ApiComputer[]>('/computers')).filter(
    ({ kind }) => kind !== 'cloud',
  )

journey(
  'an owner without a computer runs the pairing command, and the screen gives way to the app',
  async ({ open, server }) => {
    async function prepare(page: Page) {
      await page.clock.install()
      await page.addInitScript(`window.mirvox = { isDesktop: true, platform: 'linux' }`)
    }
    const page = await open({ as: people.englishOwner, prepare })
    const command = page.getByText('--pair KV-')
    await button(page, 'Add a computer').click()
    await command.waitFor()
    expect(await accessibilityFaults(page)).toEqual([])

    // A tab in the background misses its ticks.
    await page.clock.fastForward('11:00')
    await page.getByText('This code has expired').waitFor()
    expect([await command.count(), await button(page, 'Copy command').isDisabled()]).toEqual([0, true])
    await button(page, 'Generate a new code').click()
    const line = await command.innerText()
    const runtime = pairingCommand(line, server)
    await once(runtime.stdout, 'data')
    await page.getByRole('navigation').first().waitFor()
    expect(await ownComputers(server)).toMatchObject([{ status: 'online', daemon_supervised: true }])

    expect(await once(pairingCommand(line, server), 'exit')).toEqual([1, null])
    await page.keyboard.press('Control+Shift+O')
    await button(page, 'Add a computer').waitFor()
    await page.keyboard.press('Escape')
    await page.getByRole('navigation').first().waitFor()
    runtime.kill('SIGINT')
    expect(await once(runtime, 'exit')).toEqual([0, null])
    expect(await ownComputers(server)).toMatchObject([{ status: 'offline' }])
  },
)

journey(
  'an owner lets the desktop app take over, and connects with a code that it asks for itself',
  async ({ open, server }) => {
    const app = desktopApp(server, 'darwin', 'not installed', { conflict: { legacyService: true } })
    const page = await open({ as: people.englishOwner, prepare: app.prepare })
    await button(page, 'Yes, run them here').click()
    await button(page, 'Install the runtime').click()
    await button(page, 'Take over').click()
    await page.getByRole('radio', { name: /Your own models/ }).check()
    expect(await accessibilityFaults(page)).toEqual([])

    server.intercept('POST /computers', { status: 503, body: { error: 'Not now' }, times: 1 })
    await button(page, 'Confirm and connect').click()
    await page.getByRole('alert').getByText('Not now').waitFor()
    await button(page, 'Confirm and connect').click()
    await expect.poll(() => ownComputers(server)).toMatchObject([{ name: 'Studio Mac mini', status: 'online' }])
    expect(app.sent('connect')).toMatchObject([
      { companyId: companies.harbor, adoptExisting: false, modelSource: 'byok' },
    ])
  },
)

journey(
  'a spare computer becomes a host with nobody signed in; only a manager may unpair it',
  async ({ open, server }) => {
    const app = desktopApp(server, 'linux', 'installed', { installed: false })
    const owner = await server.signIn(people.owner.email)
    const { code } = await owner.post<{ code: string }>('/computers', {})
    const page = await open({ prepare: app.prepare })
    await page.getByRole('button', { name: /Leave this Linux computer on/ }).click()
    await button(page, 'Install the runtime').click()
    await button(page, 'Confirm and connect').click()
    await page.getByText('Enter a pairing code.').waitFor()
    await page.getByLabel('Pairing code').fill('KV-NONE')
    await page.keyboard.press('Enter')
    await page.getByText('wrong, used or has expired').waitFor()
    await page.getByLabel('Pairing code').fill(code)
    await page.keyboard.press('Enter')
    await button(page, 'Pause employees here').click()
    await page.getByText('Digital employees are paused').waitFor()
    await page.getByText('Sign in as an owner or admin to see').waitFor()
    expect(await accessibilityFaults(page)).toEqual([])
    const listed = async () => (await owner.get<ApiComputer[]>('/computers')).find(({ name }) => name === 'kiln-room')
    expect((await listed())?.status).toBe('offline')

    const member = await open({ as: people.member, prepare: app.prepare })
    await member.getByText('松间陶作').waitFor()
    expect(await member.getByRole('button').allInnerTexts()).toEqual(['Open the workbench', 'Sign out'])

    const admin = await open({ as: people.admin, prepare: app.prepare })
    await admin.getByText('Advanced').click()
    await button(admin, 'Disconnect this computer').click()
    await button(admin, 'Disconnect this computer').last().click()
    await button(admin, 'Confirm and connect').waitFor()
    expect(await listed()).toBeUndefined()
  },
)

journey(
  'a Windows desktop is handed over; forms outlast the poll, and a password goes only to the app',
  async ({ open, server }) => {
    const app = desktopApp(server, 'win32', 'dedicated', { purpose: 'host' })
    const page = await open({ prepare: app.prepare, dark: true })
    const password = 'correct horse'
    await page.getByLabel('Password (8+').fill(password)
    await page.getByLabel('Repeat the password').fill('correct')
    await page.getByText('don’t match').waitFor()
    const polls = app.sent('status').length
    await expect.poll(() => app.sent('status').length).toBeGreaterThan(polls + 1)
    await page.keyboard.type(' horse')
    expect(await accessibilityFaults(page)).toEqual([])

    // The real app makes the account, and the check passes only once somebody signs in to it.
    const { createEmployeeUser } = app.helper
    app.helper.createEmployeeUser = async () => null
    await page.keyboard.press('Enter')
    await expect.poll(() => page.getByLabel('Password (8+').inputValue()).toBe('')
    expect(app.sent('createEmployeeUser')).toEqual([{ name: 'kovra', password }])
    await createEmployeeUser?.({ name: 'kovra', password })

    await page.getByLabel('This account’s password').fill(password)
    await page.keyboard.press('Enter')
    expect(await button(page, 'Hand the desktop over').isDisabled()).toBe(true)
    await button(page, 'Set up as administrator').click()
    await button(page, 'Hand the desktop over').click()
    await button(page, 'Take the desktop back').waitFor()
    expect(await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]))).not.toContain(password)
  },
)

journey('a host lists its own employees to a manager, and says when it cannot', async ({ open, server }) => {
  const its = { companyId: companies.songjian, computerId: computers.desk }
  const app = desktopApp(server, 'darwin', 'running', { purpose: 'host', ...its })
  const failing = server.intercept('GET /kovra/admin/employees', { status: 500 })
  const page = await open({ as: people.owner, company: companies.harbor, prepare: app.prepare })
  await button(page, 'Retry').waitFor()
  failing.release()
  // A late "hello" of the socket loads the list by itself, and takes the button away.
  await button(page, 'Retry').evaluateAll((buttons: HTMLElement[]) => buttons[0]?.click())
  await expect.poll(() => page.getByRole('listitem').allInnerTexts()).toEqual([employees.writer.name])
})

journey('a budget is sent as typed, and a refusal keeps it', async ({ open, server }) => {
  const app = desktopApp(server, 'linux', 'VM host off', { purpose: 'host' })
  const { setVmHost } = app.helper
  app.helper.setVmHost = () => Promise.reject(new Error('Too much'))
  const page = await open({ prepare: app.prepare })
  await page.getByLabel('Memory (GiB)', { exact: true }).fill('12')
  await page.getByLabel('Intranet addresses').fill('10.0.0.1:80，10.0.0.2:80')
  await button(page, 'Turn on').click()
  await page.getByRole('region', { name: 'Host employee VMs' }).getByText('Too much').waitFor()
  app.helper.setVmHost = setVmHost
  await button(page, 'Turn on').click()
  await button(page, 'Install components').click()
  await page.getByText('are all ready').waitFor()
  const budget = { cpus: 8, memoryMib: 12_288, diskGib: 120, maxVms: 2 }
  expect(app.sent('setVmHost')[1]).toEqual({ enabled: true, budget, lanAllow: ['10.0.0.1:80', '10.0.0.2:80'] })
})

journey(
  'neither a helper that only fails nor one too old to know a purpose keeps anybody from signing in',
  async ({ open, server }) => {
    const broken = desktopApp(server, 'darwin', 'not installed')
    broken.helper.status = () => Promise.reject(new Error('No helper'))
    await (await open({ prepare: broken.prepare })).getByRole('textbox').waitFor()

    const old = desktopApp(server, 'darwin', 'not installed')
    delete old.helper.setPurpose
    const page = await open({ prepare: old.prepare })
    await page.getByRole('button', { name: /For my own work/ }).click()
    await page.getByRole('textbox').waitFor()
    expect(old.sent('setHostMode')).toEqual([{ enabled: false }])
  },
)
