import { gzipSync } from 'node:zlib'
import type { Request } from 'playwright-core'
import { conversations, people } from '../server/testing'
import { openChat, write } from './chat'
import type { Product } from './harness'

export const MOST_KB = 240
export const MOST_SCRIPT_KB = 195

/** The page, and what it fetches of the build. Pictures and the server's answers depend on the company. */
const isOurs = (request: Request) => request.isNavigationRequest() || request.url().includes('/assets/')
/** The texts of one language. */
const CATALOGUE = /\/(en|zh-CN)-[\w-]+\.js$/

/** Runs in the page. What is fetched in advance a second or more later must not count just because a machine is slow. */
function outrunTimers() {
  const { setTimeout } = window
  Object.assign(window, {
    setTimeout: (run: () => void, wait = 0, ...rest: []) => (wait < 1000 ? setTimeout(run, wait, ...rest) : 0),
  })
}

/** Every file that a new device has loaded by the time its first message is sent, in gzipped kilobytes. */
export async function loadedUntilChat({ open }: Product, text = 'Good morning'): Promise<Map<string, number>> {
  const addresses = new Set<string>()
  const page = await open({
    as: people.owner,
    async prepare(page) {
      page.on('request', (request) => isOurs(request) && addresses.add(request.url()))
      await page.addInitScript(outrunTimers)
    },
  })
  const list = await openChat(page, conversations.withMember)
  await write(page, text)
  await list.locator('article:not(:has([data-unparsed]))', { hasText: 'morning' }).last().waitFor()
  const weigh = async (address: string) =>
    [new URL(address).pathname, gzipSync(await (await fetch(address)).arrayBuffer()).length / 1000] as const
  return new Map(await Promise.all([...addresses].map(weigh)))
}

export const scriptsOf = (files: Map<string, number>) =>
  new Map([...files].filter(([name]) => name.endsWith('.js') && !CATALOGUE.test(name)))

export const totalOf = (files: Map<string, number>) => [...files.values()].reduce((sum, size) => sum + size, 0)
