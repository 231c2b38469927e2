import type { LinkPreview } from '@/core/api/chat/messages'
import { sampleKey } from '../files/sample-files'
import { inCompany } from '../http/route'
import { previews } from './known-pages'

export const previewRoutes = [
  // The address comes from a message, so nothing is fetched: anyone could point the server at its own network.
  inCompany('GET /og', (call): LinkPreview => {
    const url = call.query('url') ?? ''
    const known = previews.get(url)
    if (!known) return { empty: true }
    const { picture, ...preview } = known
    const image = picture ? call.origin + call.vault.address(sampleKey(call, call.company.id, picture)) : null
    return { ...preview, url, finalUrl: url, image, empty: false }
  }),
]
