// How this page reaches the computer: through the window around it while that has a direct channel, else the server.
const token = new URLSearchParams(location.search).get('t')
const waiting = new Map()
let isDirect = false

export const tellParent = (message) => parent.postMessage(message, location.origin)
export const addressOf = (resource, query) => `${resource}?${new URLSearchParams({ ...query, t: token })}`

addEventListener('message', ({ source, origin, data }) => {
  if (source !== parent || origin !== location.origin) return
  if (data.type === 'kovra_t3_p2p_state') isDirect = data.active
  if (data.type === 'kovra_t3_p2p_http_progress') waiting.get(data.reqId)?.onProgress?.(data.loaded / data.total)
  if (data.type === 'kovra_t3_p2p_http_res') waiting.get(data.reqId)?.resolve(data)
})

async function overChannel(method, path, file, onProgress) {
  const reqId = crypto.randomUUID()
  const body = await file?.arrayBuffer()
  const answer = await new Promise((resolve) => {
    waiting.set(reqId, { resolve, onProgress })
    tellParent({
      type: 'kovra_t3_p2p_http',
      reqId,
      method,
      path,
      headers: {},
      body,
      trackProgress: Boolean(onProgress),
    })
  })
  waiting.delete(reqId)
  return answer.ok && new Response(answer.body, answer)
}

/** `fetch` reports no progress of an upload. */
const throughServer = (method, path, file, onProgress) =>
  new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open(method, path)
    request.responseType = 'blob'
    request.upload.onprogress = ({ loaded, total }) => onProgress?.(loaded / total)
    request.onerror = () => reject(new Error('Network error'))
    request.onload = () => {
      // As a header, `null` would be the text "null".
      const headers = { 'x-road': request.getResponseHeader('x-road') ?? '' }
      resolve(new Response(request.response, { status: request.status, headers }))
    }
    request.send(file)
  })

export const heavyRequest = async (...request) =>
  (isDirect && (await overChannel(...request))) || throughServer(...request)
