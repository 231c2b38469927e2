import type { LinkPreview } from '../api/chat/messages'
import { onContextChange } from '../session/session'
import { http } from '../transport/http'

export const LINK_PREVIEW_HEIGHT = 80
export const LINK_PREVIEW_THUMB_SIZE = 60

/** `null`: the address has no preview, or asking failed. Either way it isn't asked again. */
export const LINK_PREVIEW_CACHE = new Map<string, LinkPreview | null>()
const requests = new Map<string, Promise<LinkPreview | null>>()

onContextChange(({ userChanged }) => {
  if (!userChanged) return
  LINK_PREVIEW_CACHE.clear()
  requests.clear()
})

const worthShowing = (answer: LinkPreview | null) =>
  answer && !answer.empty && (answer.title || answer.image) ? answer : null

/** Never fails. The addresses in the answer are a foreign page's word: pass them through `safeHref`. */
export function fetchLinkPreview(url: string): Promise<LinkPreview | null> {
  const known = requests.get(url)
  if (known) return known
  const request = http<LinkPreview | null>(`/og?url=${encodeURIComponent(url)}`)
    .then(worthShowing, () => null)
    .then((preview) => {
      if (requests.get(url) === request) LINK_PREVIEW_CACHE.set(url, preview)
      return preview
    })
  requests.set(url, request)
  return request
}
