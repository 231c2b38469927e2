import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { get, type IncomingMessage } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestServer, type TestServer } from './testing'

const root = mkdtempSync(join(tmpdir(), 'kovra-site-'))
let server: TestServer

beforeAll(async () => {
  mkdirSync(join(root, 'dist/assets'), { recursive: true })
  for (const file of ['dist/index.html', 'dist/assets/main-1a2b.js', 'secret.txt'])
    writeFileSync(join(root, file), file)
  server = await startTestServer({ clientDir: join(root, 'dist') })
})
afterAll(async () => {
  await server.stop()
  rmSync(root, { recursive: true })
})

// Not fetch: it would tidy the path and refuse the Host header.
const ask = (path: string, headers = {}) =>
  new Promise<IncomingMessage>((resolve) => get(server.url, { path, headers }, (answer) => resolve(answer.resume())))

test.each([
  ['/login/a.b?e=x%40y.z', 200, 'text/html'],
  ['/invite/%E0%A4%A', 200, 'text/html'],
  ['/admin/users', 200, 'text/html'],
  ['/%00', 200, 'text/html'],
  ['/assets/gone-9z.js', 404, 'text/plain'],
  ['/..%2Fsecret.txt', 404, 'text/plain'],
  ['/files/..%2Fsigning.key', 403, 'application/json'],
  ['/api/invitations/%E0%A4%A', 200, 'application/json'],
  ['/api/nothing', 404, 'application/json'],
])('%s', async (path, status, type) => {
  const { statusCode, headers } = await ask(path)
  expect([statusCode, headers['content-type']?.split(';')[0]]).toEqual([status, type])
})

test('hashed files are compressed and kept for ever, the page is not', async () => {
  const { headers } = await ask('/assets/main-1a2b.js', { 'accept-encoding': 'gzip' })
  expect(headers).toMatchObject({ 'content-encoding': 'gzip', 'cache-control': expect.stringContaining('immutable') })
  expect((await ask('/')).headers['cache-control']).toBe('no-cache')
})

test('the outbox answers only with its key, and not through a proxy', async () => {
  const whole = `/outbox?key=${server.app.settings.outboxKey}`
  const asked = [
    ask(whole),
    ask('/outbox'),
    ask('/outbox?key='),
    ask(`${whole}x`),
    ask(whole, { 'x-forwarded-for': '10.0.0.7' }),
  ]
  expect((await Promise.all(asked)).map(({ statusCode }) => statusCode)).toEqual([200, 403, 403, 403, 403])
})

test('nothing is answered under a foreign name', async () => {
  const upgrade = { connection: 'upgrade', upgrade: 'websocket' }
  for (const [path, headers, usual] of [
    ['/', {}, 200],
    ['/api/kovra/client-policy', {}, 200],
    ['/ws', upgrade, 401],
  ] as const) {
    const hosts = ['localhost:4300', 'rebound.example', 'localhost.rebound.example', '127.0.0.1.rebound.example:4300']
    const answers = await Promise.all(hosts.map((host) => ask(path, { ...headers, host })))
    expect(
      answers.map(({ statusCode }) => statusCode),
      path,
    ).toEqual([usual, 403, 403, 403])
  }
})

test('the page runs its own scripts and no others, and no other site frames it', async () => {
  writeFileSync(join(root, 'dist/index.html'), '<script>alert(1)</script><script src="/assets/main-1a2b.js"></script>')
  expect(String((await ask('/admin/users')).headers['content-security-policy']).split('; ')).toEqual(
    expect.arrayContaining([
      "script-src 'self' 'sha256-bhHHL3z2vDgxUt0W3dWQOrprscmda2Y5pLsLg4GF+pI='",
      "frame-ancestors 'self'",
    ]),
  )
})
