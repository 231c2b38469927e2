import { statSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { JOURNAL } from '../store/data-folder'
import { people, startTestServer, type TestServer } from '../testing'

/** The stranger owns another company, and acts in that. */
const cast = { ...people, stranger: people.englishOwner }

type Case = [who: keyof typeof cast, request: string, status: number, code?: string, body?: object]

/** Each request is refused as stated, and changes nothing. So all of them can share one server. */
export function testRefusals(cases: Case[]): void {
  let server: TestServer
  const state = () => [
    statSync(join(server.dataDir, JOURNAL)).size,
    Object.values({ ...server.app.db }).map((table) => table.all().length),
  ]

  beforeAll(async () => {
    server = await startTestServer()
    server.app.timers.stop()
  })
  afterAll(() => server.stop())

  test.each(cases)('%s: %s is refused with %i, and nothing changes', async (who, request, status, ...[code, body]) => {
    const [method = '', path = ''] = request.split(' ')
    const caller = await server.signIn(cast[who].email)
    const before = state()
    const answer = await caller.request(method, path, body)
    expect([answer.status, (await answer.json()).code]).toEqual([status, code])
    expect(state()).toEqual(before)
  })
}
