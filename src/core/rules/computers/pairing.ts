// Pairing another computer: the command that a person runs there, and how long its code is good for.

export const AGENT_CLI_NAME = 'kovra-agent'
export const PAIRING_SOON_SECONDS = 60
/** How often a paired runtime says that it is there. */
export const RUNTIME_REPORT_MS = 5000

interface AgentCommandOptions {
  pair?: string | null
  server?: string | null
  engine?: string | null
  installService?: boolean
  restart?: boolean
}

/** The line is pasted into a shell, which must never read a value of the server's as a command of its own. */
const shellWord = (value: string) => (/^[\w.:/@+=[\]-]+$/.test(value) ? value : `'${value.replaceAll("'", `'"'"'`)}'`)

export function buildAgentCommand({ pair, server, engine, installService, restart }: AgentCommandOptions = {}): string {
  const options = [
    pair && `--pair ${shellWord(pair)}`,
    server && `--server ${shellWord(server)}`,
    engine && `--engine ${shellWord(engine)}`,
    installService && '--install-service',
    restart && '--restart',
  ]
  return [AGENT_CLI_NAME, 'agent', 'computer', ...options.filter(Boolean)].join(' ')
}

export const pairingExpiresAt = (validSeconds: number | null | undefined, receivedAt: number) =>
  typeof validSeconds === 'number' ? receivedAt + validSeconds * 1000 : null

export const secondsUntil = (expiresAt: number | null | undefined, now = Date.now()) =>
  typeof expiresAt === 'number' ? Math.max(0, Math.ceil((expiresAt - now) / 1000)) : null

export const COMPUTER_NAME_MAX = 80
