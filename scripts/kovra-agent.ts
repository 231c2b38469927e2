// Takes the pairing command that the app shows, and plays the computer that it would pair until it is ended.
import { hostname } from 'node:os'
import { parseArgs } from 'node:util'
import { pairRuntime } from '@/computers/this-computer/stand-in/runtime'
import { SYSTEMS } from '@/computers/this-computer/stand-in/states'
import { AGENT_CLI_NAME } from '@/core/rules/computers/pairing'
import { oneOf } from '@/core/rules/values'

const USAGE = `Usage: ${AGENT_CLI_NAME} agent computer --pair CODE [--server ORIGIN] [--engine ID] [--install-service]`

/** The app's own wording needs the built texts. */
const reasonOf = (error: Error) => (error.cause ? 'no server answers there' : error.message)

function fail(reason: string): never {
  console.error(reason)
  process.exit(1)
}

async function main() {
  const { positionals, values } = parseArgs({
    allowPositionals: true,
    options: {
      pair: { type: 'string' },
      server: { type: 'string', default: `http://127.0.0.1:${process.env.PORT ?? 4300}` },
      engine: { type: 'string' },
      'install-service': { type: 'boolean', default: false },
    },
  })
  const { pair: code, server, engine, 'install-service': supervised } = values
  if (positionals.join(' ') !== 'agent computer' || !code) fail(USAGE)

  const name = hostname()
  const os = oneOf(SYSTEMS, process.platform, 'linux')
  const runtime = await pairRuntime(server, { code, name, os, supervised, engine }, () =>
    fail('The company has removed this computer.'),
  ).catch((error) => fail(`Could not pair at ${server}: ${reasonOf(error)}`))

  for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => runtime.setRunning(false))
  console.log(`Paired as "${name}". The computer is simulated, nothing is installed, and it is online until Ctrl+C.`)
}

await main().catch((error) => fail(`${reasonOf(error)}\n${USAGE}`))
