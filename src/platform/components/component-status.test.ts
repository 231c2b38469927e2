import { expect, test } from 'vitest'
import type { ComponentComputer } from '@/core/api/platform/components'
import { compareVersions, needsComponentAttention, STALE_TARGET_MS } from '@/core/rules/platform/components'
import { componentComputerStatus, filterComponentComputers, translateDaemonDetail } from './component-status'

const NOW = Date.parse('2026-03-10T08:00:00Z')
const ago = (milliseconds: number) => new Date(NOW - milliseconds).toISOString()
const stale = { targetVersion: '1.3.0', targetSetAt: ago(STALE_TARGET_MS + 1) }
const rolledBack = { ...stale, delivery: { action: 'install', version: '1.2.0' } } as const

const computer = (more: Partial<ComponentComputer>): ComponentComputer => ({
  ...{ computerId: 'pc', computerName: 'Mac', companyId: 'c', companyName: 'Acme', platform: 'darwin', arch: 'arm64' },
  ...{ clientVersion: '4.1', installedVersion: '1.2.0', targetVersion: '1.2.0', targetSetAt: ago(0), targetNote: null },
  ...{ state: 'idle', stateDetail: null, reportedAt: ago(0), ...more },
})

// Each case also fits rules that come after its own.
// biome-ignore format: one a line
test.each<[string, Partial<ComponentComputer>, compatible: boolean, attention: boolean]>([
  ['未上报', { reportedAt: null, stateDetail: 'wechat_initialization_preparing' }, false, false],
  ['等待微信扫码登录', { state: 'downloading', stateDetail: 'wechat_initialization_waiting_for_login' }, false, false],
  ['等待在这台 Mac 上授予完全磁盘访问', { state: 'awaiting_consent', stateDetail: 'full_disk_access_missing' }, false, true],
  ['无可下发版本，停用组件', { ...stale, delivery: { action: 'disable', version: null } }, false, true],
  ['1.3.0 已指定超过一天，仍未安装', stale, false, true],
  ['等待安装 1.3.0', { ...stale, targetSetAt: ago(STALE_TARGET_MS) }, false, false],
  ['等待安装 1.3.0', { ...stale, targetSetAt: 'soon' }, false, false],
  ['官方软件 4.1 没有兼容行', { delivery: { action: 'updates_off', version: null } }, false, false],
  ['已指定，自动更新关闭', { targetVersion: '1.3.0', delivery: { action: 'updates_off', version: null } }, true, false],
  ['未安装', { installedVersion: null, targetVersion: null }, true, false],
  ['没有指定目标', { targetVersion: null, stateDetail: 'wechat_initialization_unheard_of' }, true, false],
  ['已是回退目标版本', rolledBack, true, true],
  ['安装中', { targetVersion: '1.3.0', state: 'installing' }, false, false],
  ['constructor', { state: 'constructor' }, true, false],
  ['已是目标版本', { state: null }, true, false],
])('the first rule that fits says %s', (label, state, compatible, attention) => {
  expect(componentComputerStatus(computer(state), NOW, compatible).label).toBe(label)
  expect(needsComponentAttention(computer(state), NOW)).toBe(attention)
})

test('filters go by what is delivered, and by the search', () => {
  const passed = (search: string) =>
    ['pending', 'current', 'unset', 'other'].filter((key) =>
      filterComponentComputers(computer(rolledBack), key, search, NOW),
    )
  expect([passed(' ACME '), passed('windows')]).toEqual([['current', 'other'], []])
})

test('versions are compared by three numbers, and a daemon’s words by the first row that fits', () => {
  expect([compareVersions('1.10.0', '1.9.9'), compareVersions('2.0', '2.0.0.1')]).toEqual([1, 0])
  expect(
    ['self-check failed: the app did not answer in time', 'self-check failed: $1', 'new words'].map(
      translateDaemonDetail,
    ),
  ).toEqual(['自检失败：应用没有按时响应', '自检失败：$1', 'new words'])
})
