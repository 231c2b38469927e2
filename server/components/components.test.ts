import { expect } from 'vitest'
import type { ComponentDetail, PreflightCheck, WithdrawalPreview } from '@/core/api/platform/components'
import { setComputerStatus } from '../computers/computers'
import { companies, computers, type SignedIn } from '../testing'
import { test } from '../testing/fixture'
import { testRefusals } from '../testing/refusals'
import { manifestPath } from './manifests'

const ALL = '/admin/kovra/components'
const WECHAT = `${ALL}/kovra-wechat`
const build = { platform: 'darwin', arch: 'arm64' }
const evidence = { platform: 'darwin', clientVersion: '4.1.15', evidenceUrl: 'https://qa.example' }

const targetOf = (computerId: string) => `/admin/kovra/computers/${computerId}/components/kovra-wechat`
const stateOf = async (operator: SignedIn, id: string) =>
  (await operator.get<ComponentDetail>(WECHAT)).computers.find(({ computerId }) => computerId === id)

test('only what is published as it was signed can be registered', async ({ operator, server }) => {
  const { publishedFiles } = server.app.db
  const path = manifestPath('kovra-wechat', '0.3.0')
  const register = (at = path, site = `${server.app.url}/api/updates`) =>
    operator.post(`${ALL}/releases`, { manifestUrl: `${site}/${at}` }).then(
      () => 'registered',
      ({ code }) => code,
    )
  async function tampered(id: string, change: (text: string) => string) {
    const { text = '' } = publishedFiles.get(id) ?? {}
    server.write(() => publishedFiles.put({ id, text: change(text) }))
    return register().finally(() => server.write(() => publishedFiles.put({ id, text })))
  }
  const older = (ending: string) => publishedFiles.get(manifestPath('kovra-wechat', '0.2.2') + ending)?.text ?? ''
  const moved = manifestPath('kovra-wechat', '9.0.0')
  server.write(() => ['', '.sig'].map((ending) => publishedFiles.put({ id: moved + ending, text: older(ending) })))

  expect(await tampered(path, (text) => text.replace('arm64', 'x64'))).toBe('bad_signature')
  expect(await tampered(`${path}.sig`, (text) => text.replace('release-1', 'other'))).toBe('unknown_key')
  expect(await tampered(`${path}.sig`, () => '{')).toBe('malformed_signature')
  expect(await tampered(path.replace('manifest.json', 'package.txt'), (text) => text.toUpperCase())).toBe(
    'archive_mismatch',
  )
  expect(await register(moved)).toBe('manifest_location_mismatch')
  expect(await register(manifestPath('kovra-wechat', '8.0.0'))).toBe('release_not_published')
  expect(await register(path, 'https://elsewhere.example')).toBe('invalid_manifest_url')
  expect([await register(), await register()]).toEqual(['registered', 'release_exists'])
})

test('a withdrawn release is rolled back as its preview said', async ({ operator }) => {
  const installed = async () => (await stateOf(operator, computers.dedicated))?.installedVersion
  await operator.post(`${WECHAT}/compat`, { ...evidence, componentVersion: '0.2.3' })
  await operator.post(`${WECHAT}/releases/0.2.3/status`, { ...build, status: 'stable' })
  await operator.put(targetOf(computers.dedicated), { version: '0.2.3' })
  await expect.poll(installed).toBe('0.2.3')

  const preview = (version: string) =>
    operator.get<WithdrawalPreview>(`${WECHAT}/releases/${version}/withdrawal-preview?platform=darwin&arch=arm64`)
  expect(await preview('0.2.3')).toMatchObject({
    computers: [{ computerId: computers.dedicated, action: 'rollback', nextVersion: '0.2.2' }],
    compatibility: { clientVersions: ['4.1.15'], affectedComputers: [{ computerId: computers.dedicated }] },
  })
  await operator.post(`${WECHAT}/releases/0.2.3/status`, { ...build, status: 'withdrawn', reason: 'Crashes' })
  await expect.poll(installed).toBe('0.2.2')
  expect((await preview('0.2.2')).computers.map(({ action }) => action)).toEqual(['disable', 'unchanged'])
})

test('a computer that is away installs once it is back', async ({ operator, server }) => {
  const computerIds = [computers.vmGuest, computers.offline, computers.desk, 'nothing']
  server.write(() => setComputerStatus(server.app, { id: computers.vmGuest }, 'offline'))
  const { checks } = await operator.post<{ checks: PreflightCheck[] }>(`${WECHAT}/preflight`, {
    version: '0.2.3',
    computerIds,
  })
  expect(checks.map(({ verdict, reasons }) => [verdict, ...reasons].join(' '))).toEqual([
    'warn trial_release offline',
    'refuse host_protocol_too_old',
    'refuse not_reported',
    'refuse computer_not_found',
  ])
  await operator.put(targetOf(computers.vmGuest), { version: '0.2.3' })
  await expect.poll(() => server.app.db.jobs.all()).toEqual([])
  expect((await stateOf(operator, computers.vmGuest))?.installedVersion).toBeNull()
  server.write(() => setComputerStatus(server.app, { id: computers.vmGuest }, 'online'))
  await expect
    .poll(() => stateOf(operator, computers.vmGuest))
    .toMatchObject({ installedVersion: '0.2.3', state: 'idle' })
})

test('a computer installs once its company takes updates, and falls back only to an accepted version', async ({
  operator,
  server,
}) => {
  const flag = `/admin/kovra/companies/${companies.songjian}/flags/kovra_component_updates`
  const settled = async () => {
    await expect.poll(() => server.app.db.jobs.all()).toEqual([])
    return stateOf(operator, computers.dedicated)
  }
  await operator.put(flag, { enabled: false })
  await operator.put(targetOf(computers.dedicated), { version: '0.2.3' })
  expect(await settled()).toMatchObject({ installedVersion: '0.2.2', delivery: { action: 'updates_off' } })
  await operator.put(flag, { enabled: true })
  expect(await settled()).toMatchObject({ installedVersion: '0.2.3' })

  await operator.delete(`${WECHAT}/compat/0.2.2/darwin/4.1.15`)
  await operator.post(`${WECHAT}/releases/0.2.3/status`, { ...build, status: 'withdrawn', reason: 'Crashes' })
  expect(await settled()).toMatchObject({ delivery: { action: 'disable' } })
  await operator.post(`${WECHAT}/compat`, { ...evidence, componentVersion: '0.2.2' })
  expect(await settled()).toMatchObject({ installedVersion: '0.2.2' })
})

// biome-ignore format: one a line
testRefusals([
  ['operator', `POST ${WECHAT}/releases/0.2.3/status`, 409, 'no_compatibility', { ...build, status: 'stable' }],
  ['operator', `POST ${WECHAT}/releases/0.2.4/status`, 409, 'not_notarized', { ...build, arch: 'x64', status: 'stable' }],
  ['operator', `POST ${ALL}/kovra-phone/releases/1.2.0/status`, 409, 'contract_unverified', { ...build, status: 'stable' }],
  ['operator', `POST ${WECHAT}/releases/0.2.1/status`, 409, 'release_withdrawn', { ...build, status: 'stable' }],
  ['operator', `POST ${WECHAT}/releases/0.2.2/status`, 400, 'reason_required', { ...build, status: 'withdrawn' }],
  ['operator', `POST ${WECHAT}/compat`, 409, 'compat_exists', { ...evidence, componentVersion: '0.2.2' }],
  ['operator', `POST ${WECHAT}/compat`, 400, 'evidence_required', { ...evidence, componentVersion: '0.2.3', evidenceUrl: 'javascript:1' }],
  ['operator', `PUT ${targetOf(computers.dedicated)}`, 409, 'preflight_refused', { version: '0.2.1' }],
])
