import { test as base } from 'vitest'
import { people, type SignedIn, startTestServer, type TestServer } from '../testing'

interface Fixtures {
  server: TestServer
  owner: SignedIn
  admin: SignedIn
  member: SignedIn
  /** Owns another company. */
  stranger: SignedIn
}

/** A fresh server for each test, and the people that the test names, signed in. */
export const test = base.extend<Fixtures>({
  // biome-ignore lint/correctness/noEmptyPattern: Vitest reads from this pattern which fixtures are needed
  server: async ({}, use) => {
    const server = await startTestServer({ pace: 0 })
    await use(server)
    await server.stop()
  },
  owner: async ({ server }, use) => use(await server.signIn(people.owner.email)),
  admin: async ({ server }, use) => use(await server.signIn(people.admin.email)),
  member: async ({ server }, use) => use(await server.signIn(people.member.email)),
  stranger: async ({ server }, use) => use(await server.signIn(people.englishOwner.email)),
})
