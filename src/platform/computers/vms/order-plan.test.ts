import { expect, test } from 'vitest'
import type { VmHost } from '@/core/api/platform/computers'
import type { BlueprintVersion } from '@/core/api/platform/templates'
import { BLANK_ORDER, planVm, type VmChoices, withSystem } from './order-plan'

const host = {
  computerId: 'pc',
  kind: 'local',
  reachable: true,
  budget: {},
  reported: {},
  macos: { supported: true },
} as VmHost
const version = (number: number, modelSource = ['platform', 'byok'], status = 'active') =>
  ({
    id: 't',
    version: number,
    status,
    runtimeProfile: { runtimes: ['local_byoa', 'hosted_byoa'], modelSource },
  }) as BlueprintVersion

interface Case extends Partial<VmChoices> {
  on?: Partial<VmHost>
  versions?: BlueprintVersion[]
  pins?: Record<string, number>
}
function orderOf({ on, versions = [version(2), version(3), version(4, [], 'draft')], pins, os, ...more }: Case) {
  const access = { blueprints: versions, granted: ['t'], pins }
  const choices = { ...BLANK_ORDER, hostId: 'pc', templateId: 't', name: ' 小满 ', ...more }
  const offer = { access, hosts: [{ ...host, ...on }], macosEnabled: true, adminEnabled: true }
  return planVm(withSystem(choices, os ?? 'linux'), offer).order
}
const managed = { providerProfile: 'kovra-managed' }

test.each<[string, Case, order: object]>([
  ['the newest version in use', {}, { version: 3, name: '小满', memoryMib: 4096, ...managed }],
  ['the pinned version', { pins: { t: 2 } }, { version: 2 }],
  ["a template's only source", { versions: [version(1, ['byok'])] }, { providerProfile: null }],
  ["the platform's model on its own host", { source: 'byok', on: { kind: 'vps' } }, managed],
  [
    'macOS in its size, and a password to be made up',
    { os: 'macos', on: { reported: { adminCredentials: 1 } } },
    { os: 'macos', cpus: 4, memoryMib: 8192, diskGib: 100, adminSettings: { username: 'kovra-admin' } },
  ],
  [
    'Linux where there is no macOS',
    { os: 'macos', software: ['git'], on: { macos: { supported: false } } },
    { software: ['git'] },
  ],
])('a VM is ordered with %s', (_, chosen, order) => {
  expect(orderOf(chosen)).toMatchObject(order)
})

test.each<[string, Case]>([
  ['without a name', { name: ' ' }],
  ['on a host out of reach', { on: { reachable: false } }],
  ['on a host that lends nothing', { on: { budget: undefined } }],
  ['from a version that is pinned but not in use', { pins: { t: 4 } }],
  ["with an administrator that its host can't make", { os: 'macos' }],
])('no VM is ordered %s', (_, chosen) => {
  expect(orderOf(chosen)).toBeNull()
})
