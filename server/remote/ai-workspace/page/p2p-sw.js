// Sends the workspace's requests for files over the direct channel of their session, and to the network if there is none.
const ports = new Map()

self.addEventListener('install', () => self.skipWaiting())
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()))

self.addEventListener('message', ({ data: { type, sessionId }, ports: [port] }) => {
  for (const resolve of ports.get(sessionId)?.waiting.values() ?? []) resolve({ ok: false })
  ports.delete(sessionId)
  if (type !== 'register_p2p') return
  const waiting = new Map()
  port.onmessage = ({ data }) => waiting.get(data.reqId)?.(data)
  ports.set(sessionId, { port, waiting })
})

async function overChannel({ port, waiting }, request, path) {
  const reqId = crypto.randomUUID()
  const answer = await new Promise((resolve) => {
    waiting.set(reqId, resolve)
    port.postMessage({ type: 'sw_p2p_http', reqId, method: 'GET', path, headers: {} })
  })
  waiting.delete(reqId)
  return answer.ok ? new Response(answer.body, answer) : fetch(request)
}

self.addEventListener('fetch', (event) => {
  const { pathname, search } = new URL(event.request.url)
  const [sessionId, resource] = pathname.split('/').slice(-2)
  const session = ports.get(sessionId)
  if (session && resource === 'file') event.respondWith(overChannel(session, event.request, `/file${search}`))
})
