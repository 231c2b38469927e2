import type { RequestListener, Server } from 'node:http'
import { resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { App } from './app'
import { companiesOf } from './company/membership'
import { startServer } from './server'

const root = fileURLToPath(new URL('..', import.meta.url))
const { PORT, DATA_DIR, CLIENT_POLICY, PLATFORM_PROVISIONING } = process.env
const port = Number(PORT || 4300)
const dataDir = DATA_DIR ? resolve(DATA_DIR) : resolve(root, '.local')

async function mountVite(server: Server): Promise<RequestListener> {
  const { createServer, normalizePath } = await import('vite')
  // Vite watches and hands out every file under the root, and the data folder may lie there.
  const data = `${normalizePath(dataDir)}/**`
  const fs = { deny: ['.env', '.env.*', '**/.git/**', data] }
  const vite = await createServer({
    root,
    server: { middlewareMode: true, hmr: { server }, fs, watch: { ignored: [data] } },
  })
  return vite.middlewares
}

function accountLines(app: App): string[] {
  return app.db.users.all().flatMap(({ id, email, name, standing }) => {
    const places = companiesOf(app, id).map((company) => `${company.name} (${company.role})`)
    return standing === 'active' && places.length > 0 ? [`  ${email.padEnd(32)}${name}: ${places.join(', ')}`] : []
  })
}

try {
  const { url, app } = await startServer({
    port,
    dataDir,
    clientDir: resolve(root, 'dist'),
    mountClient: process.argv.includes('--dev') ? mountVite : undefined,
    clientUnsupported: CLIENT_POLICY === 'unsupported',
    platformProvisioning: PLATFORM_PROVISIONING === '1',
    log: console.log,
  })
  console.log(`\nKovra is at ${url}\n\nSign in as one of these; the first sees the most:`)
  console.log(accountLines(app).join('\n'))
  console.log(`\nCodes are printed here. Everything that would be mailed is at ${url}/outbox\n`)
} catch (error) {
  const taken = error instanceof Error && 'code' in error && error.code === 'EADDRINUSE'
  console.error(taken ? `Port ${port} is taken. Choose another, for example: PORT=${port + 1} npm start` : error)
  process.exit(1)
}
