import type { RequestListener, Server } from 'node:http'
import { resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { App } from './app'
import { contentPolicy } from './http/content-policy'
import { companiesOf } from './http/membership'
import { newSecret } from './ids'
import { people } from './seed/handles'
import { startServer } from './server'

const root = fileURLToPath(new URL('..', import.meta.url))
const { PORT, DATA_DIR, OUTBOX_KEY, CLIENT_POLICY, PLATFORM_PROVISIONING } = process.env
const port = Number(PORT || 4300)
const dataDir = DATA_DIR ? resolve(DATA_DIR) : resolve(root, '.local')

async function mountVite(server: Server): Promise<RequestListener> {
  const { createServer, normalizePath } = await import('vite')
  // Vite watches and hands out every file under the root, and the data folder may lie there.
  const data = `${normalizePath(dataDir)}/**`
  const fs = { deny: ['.env', '.env.*', '**/.git/**', data] }
  // Vite adds inline scripts of its own, and a worker that waits for the server to come back.
  const cspNonce = newSecret()
  const headers = { 'content-security-policy': `${contentPolicy([`'nonce-${cspNonce}'`])}; worker-src 'self' blob:` }
  const vite = await createServer({
    root,
    html: { cspNonce },
    server: { headers, middlewareMode: true, hmr: { server }, fs, watch: { ignored: [data] } },
  })
  return vite.middlewares
}

const accountLine = (email: string, about: string) => `  ${email.padEnd(32)}${about}`

function accountLines(app: App): string[] {
  const cast = Object.values(people).flatMap(({ id }) => app.db.users.get(id) ?? [])
  return cast.flatMap(({ id, email, name, standing }) => {
    const places = companiesOf(app, id).map((company) => `${company.name} (${company.role})`)
    return standing === 'active' && places.length > 0 ? [accountLine(email, `${name}: ${places.join(', ')}`)] : []
  })
}

const blockedLines = (url: string) => [
  accountLine(people.suspended.email, `suspended: its code is refused; the notice is at ${url}/#suspended=1`),
  accountLine(people.waitlisted.email, `waitlisted: gets no code; the notice is at ${url}/?waitlist=1`),
  accountLine(people.withoutCompany.email, 'without a company: signs in, and is asked to create or join one'),
  accountLine(people.operator.email, 'operator: signs in, and is shown the way to the console'),
]

// A signal alone runs no exit listeners, and would leave the computers' desktops running.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit())

try {
  const { url, app } = await startServer({
    port,
    dataDir,
    clientDir: resolve(root, 'dist'),
    mountClient: process.argv.includes('--dev') ? mountVite : undefined,
    outboxKey: OUTBOX_KEY,
    clientUnsupported: CLIENT_POLICY === 'unsupported',
    platformProvisioning: PLATFORM_PROVISIONING === '1',
    log: console.log,
  })
  console.log(
    `\nKovra is at ${url}\n\nSign in as one of these; the first sees the most, and at Harbor Lane Coffee the employees answer in English:`,
  )
  console.log(accountLines(app).join('\n'))
  console.log(`\nThese don't get as far as a company:\n${blockedLines(url).join('\n')}`)
  const outbox = `${url}/outbox?key=${encodeURIComponent(app.settings.outboxKey)}`
  console.log(`\nCodes are printed here. Everything that would be mailed is at ${outbox}\n`)
} catch (error) {
  const taken = error instanceof Error && 'code' in error && error.code === 'EADDRINUSE'
  console.error(taken ? `Port ${port} is taken. Choose another, for example: PORT=${port + 1} npm start` : error)
  process.exit(1)
}
