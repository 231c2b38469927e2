import { gzipSync } from 'node:zlib'
import { conversations, people } from '../server/testing'
import { openChat, write } from './chat'
import type { Product } from './harness'

export const MOST_SCRIPT_KB = 180

/** The texts of one language. */
const CATALOGUE = /\/(en|zh-CN)-[\w-]+\.js$/

/** Every script that a new device has loaded by the time its first message is sent, in gzipped kilobytes. */
export async function scriptsUntilChat({ open }: Product): Promise<Map<string, number>> {
  const addresses = new Set<string>()
  const page = await open({
    as: people.owner,
    prepare: (page) => page.on('request', (request) => request.url().endsWith('.js') && addresses.add(request.url())),
  })
  const list = await openChat(page, conversations.withMember)
  await write(page, 'Good **morning**')
  await list.getByText('morning').waitFor()
  const weigh = async (address: string) =>
    [new URL(address).pathname, gzipSync(await (await fetch(address)).arrayBuffer()).length / 1000] as const
  return new Map(await Promise.all([...addresses].filter((address) => !CATALOGUE.test(address)).map(weigh)))
}

export const totalOf = (scripts: Map<string, number>) => [...scripts.values()].reduce((sum, size) => sum + size, 0)
