import { test as base } from 'vitest'
import type { Layer } from '../seed/layers'
import { people, type SignedIn, startTestServer, type TestServer } from '../testing'

interface Fixtures {
  /** The examples besides the base: `test.extend({ layers: ['history'] })`, or `test.override` within a `describe`. */
  layers: Layer[]
  server: TestServer
  owner: SignedIn
  admin: SignedIn
  member: SignedIn
  /** Owns another company. */
  stranger: SignedIn
  operator: SignedIn
}

/** A fresh server for each test, and the people that the test names, signed in. */
export const test = base.extend<Fixtures>({
  layers: [],
  server: async ({ layers }, use) => {
    const server = await startTestServer({ pace: 0, layers })
    await use(server)
    await server.stop()
  },
  owner: async ({ server }, use) => use(await server.signIn(people.owner.email)),
  admin: async ({ server }, use) => use(await server.signIn(people.admin.email)),
  member: async ({ server }, use) => use(await server.signIn(people.member.email)),
  stranger: async ({ server }, use) => use(await server.signIn(people.englishOwner.email)),
  operator: async ({ server }, use) => use(await server.signIn(people.operator.email)),
})
