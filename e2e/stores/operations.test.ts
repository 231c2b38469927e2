import { expect, test, vi } from 'vitest'
import { features } from '../../server/features'

type Table = Record<string, (...parameters: unknown[]) => unknown>

const modules = import.meta.glob<Record<string, Table>>(['../../src/{core,platform}/api/**/*.ts', '!**/*.test.ts'], {
  eager: true,
})

const operations = new Map(
  Object.values(modules)
    .flatMap((exports) => Object.entries(exports).filter(([name]) => /api$/i.test(name)))
    .flatMap(([, table]) => Object.entries(table).map(([name, operation]) => [operation, name] as const)),
)

const routes = features
  .flatMap((feature) => feature.routes ?? [])
  .map(({ address }) => address.replace(' ', ' /api').split('/'))

/** "x" stands for every argument, so also for one that picks a word of the address. */
const isServed = (request: string) =>
  routes.some((route) => {
    const words = request.split('/')
    return (
      route.length === words.length &&
      route.every((word, at) => word[0] === ':' || [word, 'x'].includes(words[at] ?? ''))
    )
  })

/** The real service has them, but no screen calls them. */
const UNCALLED = [
  ...['health', 'me', 'getQuota', 'authProviders', 'authAppleNative', 'generateAgentAvatar', 't3codeUpgrade'],
  ...['rotatePairingCode', 'requestComputerEngineDetect', 'getEngineDefaults', 'updateEngineDefaults'],
  ...['overview', 'fleetComputers', 'fleetConnections', 'settings', 'setSettings'],
  ...['listWaitlist', 'approveWaitlist', 'rejectWaitlist'],
]

test('every operation that a screen calls has its route on the local server', async () => {
  const unserved: string[] = []
  for (const [operation, name] of operations) {
    vi.stubGlobal('fetch', async (address: string, { method = 'GET' }: RequestInit) => {
      if (!isServed(`${method} ${new URL(address, 'http://localhost').pathname}`)) unserved.push(name)
      return Response.json({})
    })
    // Some stumble over the empty answer.
    await Promise.allSettled([(async () => operation(...Array(operation.length).fill('x')))()])
  }
  expect(unserved.sort()).toEqual(UNCALLED.toSorted())
})
