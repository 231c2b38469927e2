import { setTimeout as sleep } from 'node:timers/promises'
import type * as Y from 'yjs'
import { TEXT_FRAGMENT } from '@/core/rules/knowledge/documents'
import type { Product } from '../../e2e/harness'
import { loadDoc, toBase64 } from '../../server/documents/rooms'
import { writeText } from '../../server/documents/text'
import { found } from '../../server/http/refusal'
import { documents, people } from '../../server/testing'
import type { Figure } from '../stage'
import { addStopwatch, percentile, timeFromInput } from '../stopwatch'

const PARAGRAPHS = 500
const KEYS = 120
const COLLEAGUE_LETTER_MS = 150
const FIRST = '.ProseMirror > p:first-child'
const documentId = documents.plain

async function openEditor({ open }: Product, as: { email: string }) {
  const page = await open({ as, prepare: addStopwatch })
  await page.getByRole('navigation').getByRole('button', { name: 'Docs', exact: true }).click()
  await page.locator('.ProseMirror[contenteditable="true"]').getByText('Start').click()
  return page
}

/** Types into a paragraph of its own over a real socket. Returns the way to stop. */
async function startWriter({ server }: Product, email: string, paragraph: number) {
  const { socket } = await (await server.signIn(email)).listen()
  const send = (frame: object) => socket.send(JSON.stringify({ documentId, ...frame }))
  const doc = loadDoc(server.app, documentId)
  const text = (doc.getXmlFragment(TEXT_FRAGMENT).get(paragraph) as Y.XmlElement).get(0) as Y.XmlText
  send({ type: 'doc.subscribe' })
  doc.on('update', (update) => send({ type: 'doc.update', updateB64: toBase64(update) }))
  const timer = setInterval(() => text.insert(text.length, '釉'), COLLEAGUE_LETTER_MS)
  return () => clearInterval(timer)
}

export const writing: Figure = {
  lines: [
    {
      what: '100,000 characters, five writers: key to letter, 95 of 100',
      unit: 'ms',
      bar: { atMost: (bare) => bare * 1.3 },
    },
    { what: 'key to a colleague’s screen, 95 of 100', unit: 'ms', bar: { atMost: 100 } },
  ],
  async measure(product) {
    const { app, write } = product.server
    const text = [
      'Start',
      ...Array.from({ length: PARAGRAPHS }, () => '装窑前按表设温控，先烧试片，再装整窑。'.repeat(11).slice(0, 200)),
    ].join('\n\n')
    write(() => writeText(app, found(app.db.documents.get(documentId), documentId), text, people.owner.id))
    const colleague = await openEditor(product, people.admin)
    const page = await openEditor(product, people.owner)
    const others = [people.member, people.designer, people.kilnMaster]
    const stops = await Promise.all(others.map(({ email }, index) => startWriter(product, email, index + 2)))
    await page.evaluate(() =>
      addEventListener('keydown', ({ timeStamp }) =>
        sessionStorage.setItem('pressed', `${performance.timeOrigin + timeStamp}`),
      ),
    )

    const [own, theirs]: [number[], number[]] = [[], []]
    for (let count = 1; count <= KEYS; count++) {
      const sight = { selector: FIRST, text: 'x'.repeat(count) }
      const watch = await colleague.evaluateHandle((sight) => ({ shown: whenShown(sight) }), sight)
      own.push(await timeFromInput(page, 'keydown', sight, () => page.keyboard.press('x')))
      const shown = await watch.evaluate(async ({ shown }) => performance.timeOrigin + (await shown))
      theirs.push(shown - Number(await page.evaluate(() => sessionStorage.getItem('pressed'))))
      await sleep(Math.random() * 40)
    }
    for (const stop of stops) stop()
    return [percentile(own, 0.95), percentile(theirs, 0.95)]
  },
}
