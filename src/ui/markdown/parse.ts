// No text can freeze its reader, whatever its shape:
// 1. Only a short text is parsed on the page, and of those only as many at once as fit a budget.
// 2. Longer texts, colours of code and diagrams are made in workers, which are ended at a deadline.
// 3. What comes back is drawn only up to a weight (`weight.ts`).
// 4. What misses the deadline or the weight stands as it was written. Nothing is left out.
import type { Root, RootContent } from 'mdast'
import { loadOnce } from '@/core/once'
import { readStored, writeStored } from '@/core/storage'
import { markdownInlineTokens, markdownLineBreaks } from '@/core/text/markdown-plugins'
import { splitCodeBlocks } from '@/core/text/tokens'
import { loadJobs } from './use-answer'
import { verbatim } from './verbatim'
import type { Block, Passage } from './weight'

/** The parser's time grows with the square of the length and worse; at this length it stays near 20 ms. */
const LONGEST_ON_PAGE = 320
const PAGE_BUDGET_MS = 25
const WEIGHT_PER_MS = 50

const GRAMMAR_CACHED_KEY = 'kovra.markdown.cached'
const MAY_BE_MARKDOWN = /[\n\r\\`*_~[<&]|^\s|\s$|^[#>+-]|^\d+[.)]|:\/\/|www\.|\S@/i

const paragraph = (value: string): RootContent => ({ type: 'paragraph', children: [{ type: 'text', value }] })

/** Fenced code and running text, and no other markdown. */
export function parsePlainBlocks(text: string): Block[] {
  if (text.length > LONGEST_ON_PAGE) return [verbatim(text)]
  const tree: Root = {
    type: 'root',
    children: (text ? splitCodeBlocks(text) : []).map((part) =>
      part.kind === 'prose' ? paragraph(part.text.trim()) : { type: 'code', lang: part.lang, value: part.code },
    ),
  }
  markdownLineBreaks()(tree)
  markdownInlineTokens()(tree)
  return tree.children
}

let parseMarkdown: ((passage: Passage) => Block[]) | undefined

/** The grammar weighs an eighth of all that it takes to chat, and loads with the first text that needs it. */
export const loadGrammar = loadOnce(async () => {
  parseMarkdown = (await import('./grammar')).parseMarkdown
  writeStored(GRAMMAR_CACHED_KEY, '1')
})

/** A device that has fetched it once has it for nothing, and need not wait for that text. */
export function loadCachedGrammar(): void {
  if (readStored(GRAMMAR_CACHED_KEY)) loadGrammar().catch(() => {})
}

/** Starts the worker as well, so that the first long text needn't wait for it. */
export const preloadParsers = () =>
  Promise.allSettled([loadGrammar(), loadJobs().then((jobs) => jobs.parse({ text: '', spent: 0 }))])

const weightOf = (blocks: Block[]) => blocks.reduce((sum, { weight = 0 }) => sum + weight, 0)

/** What the texts of the render that is under way have cost so far. */
let spentMs = 0

function parseNow(passage: Passage): Block[] | undefined {
  if (passage.text.length > LONGEST_ON_PAGE) return undefined
  if (!MAY_BE_MARKDOWN.test(passage.text)) return parsePlainBlocks(passage.text)
  if (!parseMarkdown || spentMs > PAGE_BUDGET_MS) return undefined
  queueMicrotask(() => {
    spentMs = 0
  })
  const start = performance.now()
  const blocks = parseMarkdown(passage)
  spentMs += performance.now() - start + weightOf(blocks) / WEIGHT_PER_MS
  return blocks
}

async function parseLater(passage: Passage): Promise<Block[]> {
  if (passage.text.length > LONGEST_ON_PAGE)
    return (await (await loadJobs()).parse(passage)) ?? [verbatim(passage.text)]
  await loadGrammar()
  for (;;) {
    const blocks = parseNow(passage)
    if (blocks) return blocks
    await new Promise((resolve) => setTimeout(resolve))
  }
}

/** Where the line of this block begins, if nothing that follows can join it to the block before. */
function firmStart(text: string, block: RootContent): number {
  const offset = block.position?.start.offset
  // Until its first line is whole, "2" may yet become the next item of the list above.
  if (!offset || !text.includes('\n', offset)) return 0
  const lineStart = text.lastIndexOf('\n', offset) + 1
  const lineAbove = text.slice(text.lastIndexOf('\n', lineStart - 2) + 1, lineStart)
  return lineAbove.trim() ? 0 : lineStart
}

const NOTHING_SETTLED = { text: '', blocks: [] as Block[] }

/**
 * Parses a text that grows at its end. Finished blocks are parsed once, and stay the same objects.
 * `now` answers only what the page can afford; `later` answers everything.
 */
export function createGrowingParser() {
  let settled = NOTHING_SETTLED
  let newest = NOTHING_SETTLED

  function resume(text: string, streaming: boolean) {
    // In a finished text a link's definition may reach back into the blocks that it was written in.
    const holds = text.startsWith(settled.text) && (streaming || !text.includes(']:'))
    const before = holds ? settled : NOTHING_SETTLED
    const rest = text.slice(before.text.length)
    function join(fresh: Block[]): Block[] {
      const blocks = [...before.blocks, ...fresh]
      newest = { text, blocks }
      const open = fresh.findLast((block) => firmStart(rest, block))
      if (open) {
        settled = {
          text: before.text + rest.slice(0, firmStart(rest, open)),
          blocks: blocks.slice(0, blocks.indexOf(open)),
        }
      }
      return blocks
    }
    return { passage: { text: rest, spent: weightOf(before.blocks) }, join }
  }

  return {
    now(text: string, streaming = false) {
      const { passage, join } = resume(text, streaming)
      const fresh = parseNow(passage)
      return fresh && join(fresh)
    },
    later(text: string, streaming = false) {
      const { passage, join } = resume(text, streaming)
      return parseLater(passage).then(join)
    },
    /** The beginning of this text that was parsed last, to be shown while its end is with the worker. */
    newestOf: (text: string) => (newest.text && text.startsWith(newest.text) ? newest.blocks : undefined),
  }
}
