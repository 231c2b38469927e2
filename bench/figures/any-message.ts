// The costliest messages that we know how to write. The page's bounds don't know them: add any that you find.
import { atRest, messagesOn } from '../../e2e/chat'
import { people } from '../../server/testing'
import { mixedText } from '../../server/testing/filler'
import { type Figure, openShortChat, SHORT_CHAT } from '../stage'

const fenced = (lang: string, code: string) => `\`\`\`${lang}\n${code}\n\`\`\`\n`
const numbered = (count: number, write: (n: number) => string) =>
  Array.from({ length: count }, (_, n) => write(n)).join('')
const table = (columns: number, rows: number) => `${'|a'.repeat(columns)}\n${'|-'.repeat(columns)}${'\nb'.repeat(rows)}`

const MESSAGES = {
  'an address of dots': `http://a${'.'.repeat(90_000)}a`,
  'nested lists': numbered(300, (n) => `${' '.repeat(n * 2)}- a\n`),
  'nested lists, short': `${'- '.repeat(150)}a`,
  'nested pictures': `${'!['.repeat(500)}a${'](a)'.repeat(500)}`,
  'nested pictures, short': `${'!['.repeat(50)}a${'](a)'.repeat(50)}`,
  'a wide table': table(1000, 1000),
  'a table, just drawn': table(30, 45),
  references: numbered(500, (n) => `ce-${n} `),
  'references, just drawn': numbered(140, (n) => `card-${n} `),
  emoji: '😀'.repeat(49_000),
  'emoji, just drawn': '😀'.repeat(700),
  Chinese: numbered(99_000, (n) => String.fromCharCode(0x4e00 + (n % 20_000))),
  'Chinese, just drawn': numbered(16_000, (n) => (n % 200 ? String.fromCharCode(0x4e00 + (n % 3000)) : '\n\n')),
  'one word': 'a'.repeat(99_000),
  'stacked accents': `a${'\u0301\u0316'.repeat(11_000)}`,
  'stacked accents, just drawn': `a${'\u0301\u0316'.repeat(1000)}`,
  'both directions': 'aא'.repeat(19_000),
  lines: 'a\n'.repeat(49_000),
  'lines, just drawn': 'a\n'.repeat(2700),
  'a long answer': numbered(160, (n) => `${mixedText(n)}\n\n`),
  code: fenced('js', 'f(1, "a")\n'.repeat(800)),
  'blocks of code': numbered(50, (n) => fenced('js', `f(${n}, "a");`.repeat(100))),
  diagrams: numbered(20, (n) => fenced('mermaid', `packet\n+${99_999 - n}:""`)),
  'diagrams, just drawn': numbered(10, (n) => fenced('mermaid', `packet\n+${8000 - n}:""`)),
}

/** The browser reports only tasks of 50 ms and more, so 0 stands for less than that. */
export const anyMessage: Figure = {
  lines: Object.keys(MESSAGES).map((name) => ({ what: `longest task: ${name}`, unit: 'ms', bar: { atMost: 100 } })),
  async measure(product) {
    const page = await openShortChat(product)
    const list = messagesOn(page)
    const tasks = await page.evaluateHandle(() => {
      const seen: number[] = []
      new PerformanceObserver((found) => seen.push(...found.getEntries().map(({ duration }) => duration))).observe({
        type: 'longtask',
      })
      return seen
    })
    const longest = []
    for (const [index, body] of Object.values(MESSAGES).entries()) {
      product.server.say(SHORT_CHAT, people.owner.id, `No. ${index}.\n\n${body}`)
      await page.waitForFunction((mark) => {
        const row = [...document.querySelectorAll('article')].find((each) => each.textContent.includes(mark))
        return row && !row.querySelector('[data-unparsed], .kv-diagram:not(:has(img)), .kv-diagram [aria-busy="true"]')
      }, `No. ${index}.`)
      await atRest(list)
      longest.push(await tasks.evaluate((seen) => Math.max(0, ...seen.splice(0))))
    }
    return longest
  },
}
