// Where components and runtime packages are published. What is read there is trusted only after it has been checked.
import type { App } from '../app'
import { found } from '../http/refusal'
import { type OpenCall, open } from '../http/route'

const ROOT = '/api/updates/'

export const publishedText = ({ db }: App, path: string) => db.publishedFiles.get(path)?.text

export const addressOnSite = ({ origin }: OpenCall, path: string) => origin + ROOT + path

/** The path on the site that an address names; nothing for any other address. */
export function pathOnSite({ origin, url }: OpenCall, address: string): string | undefined {
  const root = [origin + ROOT, url + ROOT].find((each) => address.startsWith(each))
  return root && address.slice(root.length)
}

export const updateSiteRoute = open('GET /updates/:area/:name/:version/:file', (call) => {
  const path = ['area', 'name', 'version', 'file'].map(call.param).join('/')
  const headers = { 'content-type': 'text/plain; charset=utf-8', 'x-content-type-options': 'nosniff' }
  return new Response(found(publishedText(call, path), 'File'), { headers })
})
