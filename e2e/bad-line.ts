// The server as a process that can be killed, behind a line that drops, delays and cuts.
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { createServer, request } from 'node:http'
import { type AddressInfo, connect, type Socket } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'

const DROPPED_SHARE = 0.04
const LONGEST_DELAY_MS = 150

/** `pagesUrl` serves the client itself, which a browser would have in its cache. */
export async function startBadLine(dataDir: string, pagesUrl: string) {
  const sockets = new Map<Socket, { mute: boolean }>()
  const seen = { dropped: 0, cut: 0, kills: 0 }
  let isBad = true
  let server: ChildProcess
  let port = 0

  async function startServer() {
    const main = fileURLToPath(new URL('../server/main.ts', import.meta.url))
    const env = { ...process.env, PORT: String(port), DATA_DIR: dataDir }
    const started = spawn(process.execPath, ['--import', 'tsx', main], { env, stdio: ['ignore', 'pipe', 'inherit'] })
    server = started
    port = await new Promise((resolve, reject) => {
      started.stdout.on('data', (text) => {
        const printed = /127\.0\.0\.1:(\d+)/.exec(text)
        if (printed) resolve(Number(printed[1]))
      })
      started.on('exit', () => reject(new Error('The server did not start')))
    })
  }

  const killServer = () => server.kill('SIGKILL') && once(server, 'exit')
  const delay = () => sleep(isBad ? Math.random() ** 6 * LONGEST_DELAY_MS : 0)

  async function getsThrough(): Promise<boolean> {
    await delay()
    const drops = isBad && Math.random() < DROPPED_SHARE
    seen.dropped += Number(drops)
    return !drops
  }

  const line = createServer(async (incoming, outgoing) => {
    const { url = '', method, headers } = incoming
    const isApi = url.startsWith('/api/')
    // Without its first list of chats, the page waits for a press on "Try again".
    const mayFail = isApi && !/^\/api\/conversations(\?|$)/.test(url)
    // Browsers silently repeat a request whose connection merely closes; they don't after nonsense.
    const drop = () => void incoming.socket.end('\0\r\n\r\n\0\0\0\0\0\0\0\0')
    if (mayFail && !(await getsThrough())) return drop()
    const target = (isApi ? `http://127.0.0.1:${port}` : pagesUrl) + url
    const onward = request(target, { method, headers, agent: false }, async (answer) => {
      answer.on('error', drop)
      if (mayFail && !(await getsThrough())) return answer.resume() && drop()
      answer.pipe(outgoing.writeHead(answer.statusCode ?? 502, answer.headers))
    })
    incoming.pipe(onward.on('error', drop))
  })

  line.on('upgrade', ({ url, headers }, client: Socket) => {
    const onward = connect(port, '127.0.0.1')
    const state = { mute: false }
    const fields = Object.entries(headers).map(([name, value]) => `${name}: ${value}\r\n`)
    onward.write(`GET ${url} HTTP/1.1\r\n${fields.join('')}\r\n`)
    client.pipe(onward)
    let inOrder: Promise<unknown> = Promise.resolve()
    onward.on('data', (bytes) => {
      inOrder = Promise.all([inOrder, delay()]).then(() => state.mute || client.write(bytes))
    })
    function end() {
      sockets.delete(client)
      client.destroy()
      onward.destroy()
    }
    for (const side of [client, onward]) side.on('error', end).on('close', end)
    sockets.set(client, state)
  })

  const anySocket = () => [...sockets][Math.floor(Math.random() * sockets.size)]

  await Promise.all([startServer(), once(line.listen(0, '127.0.0.1'), 'listening')])
  return {
    url: `http://127.0.0.1:${(line.address() as AddressInfo).port}`,
    seen,
    cutSocket() {
      seen.cut += Number(Boolean(anySocket()?.[0].destroy()))
    },
    muteSocket() {
      Object.assign(anySocket()?.[1] ?? {}, { mute: true })
    },
    async killAndRestart() {
      seen.kills++
      await killServer()
      await startServer()
    },
    /** Nothing is lost from here on, but a mute socket stays mute. */
    recover() {
      isBad = false
    },
    async stop() {
      await killServer()
      for (const socket of sockets.keys()) socket.destroy()
      line.close().closeAllConnections()
    },
  }
}
