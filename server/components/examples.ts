import { generateKeyPairSync, type KeyObject, sign } from 'node:crypto'
import type { App } from '../app'
import { hashOf, pairId } from '../ids'
import { addComputers } from '../seed/computers'
import { companies, computers, people } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at } from '../seed/moment'
import { type Manifest, manifestPath, verifiedRelease } from './manifests'
import type { InstallationRecord, ReleaseRecord } from './records'
import { componentNamed } from './registry'

const [WECHAT, PHONE] = ['kovra-wechat', 'kovra-phone']
const KEY_ID = 'comp-ed25519-release-1'

/** What a publisher uploads: a package, its manifest and the manifest's signature. */
function upload({ db }: App, key: KeyObject, component: string, version: string, more?: Partial<Manifest>): string {
  const path = manifestPath(component, version)
  const content = `${component} ${version}\n`.repeat(80)
  const text = JSON.stringify(
    {
      component,
      version,
      platform: 'darwin',
      arch: 'arm64',
      notarized: true,
      minDaemonVersion: '1.0.65',
      ...componentNamed(component)?.identity,
      archive: 'package.txt',
      archiveSize: content.length,
      sha256: hashOf(content),
      ...more,
    },
    null,
    2,
  )
  const signature = sign(null, Buffer.from(text), key).toString('base64')
  db.publishedFiles.put({ id: path, text })
  db.publishedFiles.put({ id: `${path}.sig`, text: JSON.stringify({ keyId: KEY_ID, signature }) })
  db.publishedFiles.put({ id: path.replace('manifest.json', 'package.txt'), text: content })
  return path
}

function installed({ db }: App, computerId: string, component: string, state: Partial<InstallationRecord>): void {
  db.installations.put({
    id: pairId(computerId, component),
    companyId: db.computers.get(computerId)?.companyId ?? '',
    computerId,
    component,
    arch: 'arm64',
    clientVersion: '4.1.15',
    reportedAt: at('4m'),
    installedVersion: '0.2.2',
    previousVersion: null,
    target: null,
    state: 'idle',
    stateDetail: null,
    ...state,
  })
}

const aimed = (version: string, setAt = at('20d 11:00'), note: string | null = null) => ({
  target: { version, setAt, note },
})

function base(app: App): void {
  const { db } = app
  const { publicKey, privateKey } = generateKeyPairSync('ed25519')
  db.releaseKeys.put({ id: KEY_ID, publicKey: String(publicKey.export({ type: 'spki', format: 'pem' })) })

  // biome-ignore format: one a line
  const registered: [string, string, Partial<ReleaseRecord>, Partial<Manifest>?][] = [
    [WECHAT, '0.2.1', { status: 'withdrawn', withdrawnReason: '群聊超过 200 人时读取超时。', registeredAt: at('48d 16:10') }],
    [WECHAT, '0.2.2', { status: 'stable', registeredAt: at('30d 10:40') }],
    [WECHAT, '0.2.3', { registeredAt: at('6d 14:05') }],
    [WECHAT, '0.2.4', { registeredAt: at('2d 18:30') }, { arch: 'x64', notarized: false }],
    [PHONE, '1.0.0', { status: 'stable', registeredAt: at('60d 9:30') }],
    [PHONE, '1.1.0', { registeredAt: at('9d 11:15') }, { tools: undefined }],
    [PHONE, '1.2.0', { registeredAt: at('1d 15:00') }, { tools: ['dial', 'answer'] }],
  ]
  for (const [component, version, state, manifest] of registered) {
    const release = verifiedRelease(app, upload(app, privateKey, component, version, manifest))
    db.componentReleases.put({ ...release, ...state })
  }
  // Still to be registered: a sound one, one with a foreign signature, and one whose package is another.
  upload(app, privateKey, WECHAT, '0.3.0')
  upload(app, generateKeyPairSync('ed25519').privateKey, WECHAT, '0.3.1')
  upload(app, privateKey, WECHAT, '0.3.2', { sha256: hashOf('') })

  for (const [component, componentVersion, clientVersion] of [
    [WECHAT, '0.2.2', '4.1.15'],
    [PHONE, '1.0.0', '15.2'],
  ] as const) {
    db.compatRows.put({
      id: pairId(component, componentVersion, 'darwin', clientVersion),
      component,
      componentVersion,
      platform: 'darwin',
      clientVersion,
      evidenceUrl: `https://qa.kovra.example/${component}/${componentVersion}`,
      createdBy: people.operator.email,
      createdAt: at('29d 17:00'),
    })
  }
  installed(app, computers.dedicated, WECHAT, aimed('0.2.2'))
  installed(app, computers.dedicated, PHONE, { ...aimed('1.0.0'), installedVersion: '1.0.0', clientVersion: '15.2' })
  installed(app, computers.vmGuest, WECHAT, { installedVersion: null })
  installed(app, computers.offline, WECHAT, { reportedAt: at('1d 19:12') })
}

function crowd(app: App): void {
  const trying = aimed('0.2.3', at('3h'), '先在实验室试')
  const silent = { arch: null, clientVersion: null, installedVersion: null, state: null, reportedAt: null }
  // biome-ignore format: one a line
  const macs: [name: string, state: Partial<InstallationRecord>, companyId?: string][] = [
    ['旧运行环境的 Mac', silent],
    ['正忙的 Mac', { ...trying, state: 'pending_idle', stateDetail: 'a person is using the desktop' }],
    ['久未更新的 Mac', aimed('0.2.3', at('3d 10:00'))],
    ['回滚过的 Mac', { ...trying, state: 'rolled_back', stateDetail: 'self-check failed: the app did not answer in time' }],
    ['待授权的 Mac', { ...aimed('0.2.2'), state: 'awaiting_consent', stateDetail: 'full_disk_access_missing' }],
    ['待扫码的 Mac', { ...aimed('0.2.2'), stateDetail: 'wechat_initialization_waiting_for_login' }],
    ['微信较新的 Mac', { clientVersion: '4.1.16' }],
    ['停在撤回版本的 Mac', { installedVersion: '0.2.1', arch: 'x64' }],
    ['前台 Mac', trying, companies.lowOnCredits],
  ]
  for (const [index, [name, state, companyId = companies.lab]] of macs.entries()) {
    const id = `pc-component-${index + 1}`
    addComputers(app, companyId, [{ id, name, os: 'darwin' }])
    installed(app, id, WECHAT, state)
  }
}

export const examples: Examples = { base, crowd }
