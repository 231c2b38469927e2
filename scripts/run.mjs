// The commands of package.json. Plain Node, because on a fresh clone nothing else is there yet.
import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { ensureBrowser, tryToInstallXDesktop } from './browser.mjs'

function run(command, ...parameters) {
  const child = spawn(command, parameters, { stdio: 'inherit', shell: process.platform === 'win32' })
  // Whoever ends this script means the server that it started, too.
  const passOn = (signal) => child.kill(signal)
  process.on('SIGINT', passOn).on('SIGTERM', passOn)
  return new Promise((resolve, reject) => {
    child.on('error', reject).on('exit', (status) => {
      process.off('SIGINT', passOn).off('SIGTERM', passOn)
      if (status === 0) resolve()
      else process.exit(status ?? 1)
    })
  })
}

async function installPackages() {
  const stamp = 'node_modules/.installed'
  const wanted = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return
  console.log('Installing packages…')
  await run('npm', 'ci', '--include=dev', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error')
  writeFileSync(stamp, wanted)
}

const build = () => run('vite', 'build', '--logLevel', 'warn')
const typescript = (...parameters) => run('node', '--import', 'tsx', ...parameters)

const commands = {
  async start() {
    await build()
    await typescript('server/main.ts')
  },
  dev: () => typescript('server/main.ts', '--dev'),
  async test(...filters) {
    ensureBrowser()
    tryToInstallXDesktop()
    await run('tsc')
    await run('biome', 'check', '--error-on-warnings')
    await build()
    await run('vitest', 'run', ...filters)
  },
  async bench(...filters) {
    ensureBrowser()
    await build()
    await typescript('bench/main.ts', ...filters)
  },
}

const [name, ...parameters] = process.argv.slice(2)
await installPackages()
await commands[name](...parameters)
