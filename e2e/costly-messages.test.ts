import { expect } from 'vitest'
import { conversations, employees, people } from '../server/testing'
import { openChat, write } from './chat'
import { journey } from './journey'

const chat = conversations.withMember

journey(
  'rules 2 and 4: a text that takes minutes to parse stands as written, and the chat goes on',
  async ({ open, server }) => {
    const endless = `**a** http://a${'.'.repeat(99_000)}a`
    server.say(chat, people.member.id, endless)
    const page = await open({ as: people.owner })
    const list = await openChat(page, chat)
    await expect.poll(() => list.locator('.kv-markdown:not([data-unparsed]) .kv-verbatim').textContent()).toBe(endless)

    await write(page, `${'A long text &amp; its worker. '.repeat(30)}**Still here**`)
    await list.locator('p:has(strong:text("Still here"))', { hasText: 'text & its' }).waitFor()
  },
)

journey(
  'code gets its colours and stays escaped, also as it streams in beyond what the page parses',
  async ({ open, server }) => {
    const list = await openChat(await open({ as: people.owner }), conversations.care)
    const code = 'const a = "<img src=x>"\n'.repeat(60).trim()
    await server.stream(conversations.care, employees.care.id, `Here:\n\n\`\`\`js\n${code}\n\`\`\`\n\nDone`, {
      pieces: 40,
    })
    const block = list.locator('article', { hasText: 'Here:' }).locator('code')
    await expect.poll(() => block.locator('.hljs-keyword').count()).toBe(60)
    expect(await block.textContent()).toBe(code)
  },
)

journey('a diagram fetches nothing, and one too large to draw stands as code', async ({ open, server }) => {
  const asked: string[] = []
  const page = await open({ as: people.owner })
  page.context().on('request', (request) => request.resourceType() === 'image' && asked.push(request.url()))
  const list = await openChat(page, chat)
  server.say(
    chat,
    people.member.id,
    '```mermaid\npacket\n+99999:""\n```\n```mermaid\ngraph LR\nA@{ img: "/spy.png" }\n```',
  )
  await list.locator('code', { hasText: '+99999' }).waitFor()
  await list.getByRole('img', { name: /spy/ }).evaluate((picture: HTMLImageElement) => picture.decode())
  expect(asked.filter((address) => address.endsWith('/spy.png'))).toEqual([])
})
