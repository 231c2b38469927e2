import { gzipSync } from 'node:zlib'
import { conversations, people } from '../server/testing'
import { openChat, write } from './chat'
import type { Product } from './harness'

export const MOST_SCRIPT_KB = 180

/** The texts of one language. */
const CATALOGUE = /\/(en|zh-CN)-[\w-]+\.js$/

/** Runs in the page. What is fetched in advance a second or more later must not count just because a machine is slow. */
function outrunTimers() {
  const { setTimeout } = window
  Object.assign(window, {
    setTimeout: (run: () => void, wait = 0, ...rest: []) => (wait < 1000 ? setTimeout(run, wait, ...rest) : 0),
  })
}

/** Every script that a new device has loaded by the time its first message is sent, in gzipped kilobytes. */
export async function scriptsUntilChat({ open }: Product, text = 'Good morning'): Promise<Map<string, number>> {
  const addresses = new Set<string>()
  const page = await open({
    as: people.owner,
    async prepare(page) {
      page.on('request', (request) => request.url().endsWith('.js') && addresses.add(request.url()))
      await page.addInitScript(outrunTimers)
    },
  })
  const list = await openChat(page, conversations.withMember)
  await write(page, text)
  await list.locator('article:not(:has([data-unparsed]))', { hasText: 'morning' }).last().waitFor()
  const weigh = async (address: string) =>
    [new URL(address).pathname, gzipSync(await (await fetch(address)).arrayBuffer()).length / 1000] as const
  return new Map(await Promise.all([...addresses].filter((address) => !CATALOGUE.test(address)).map(weigh)))
}

export const totalOf = (scripts: Map<string, number>) => [...scripts.values()].reduce((sum, size) => sum + size, 0)
