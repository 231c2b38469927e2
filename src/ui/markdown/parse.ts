import type { Root, RootContent } from 'mdast'
import { loadOnce } from '@/core/once'
import { readStored, writeStored } from '@/core/storage'
import { markdownInlineTokens, markdownLineBreaks } from '@/core/text/markdown-plugins'
import { splitCodeBlocks } from '@/core/text/tokens'
import { isTangled } from './tangled'

const GRAMMAR_CACHED_KEY = 'kovra.markdown.cached'
const MAY_BE_MARKDOWN = /[\n\r\\`*_~[<&]|^\s|\s$|^[#>+-]|^\d+[.)]|:\/\/|www\.|\S@/i

const paragraph = (value: string): RootContent => ({ type: 'paragraph', children: [{ type: 'text', value }] })

/** Fenced code and running text, and no other markdown. */
const plainTree = (text: string): Root => ({
  type: 'root',
  children: splitCodeBlocks(text).map((part) =>
    part.kind === 'prose' ? paragraph(part.text.trim()) : { type: 'code', lang: part.lang, value: part.code },
  ),
})

let markdownTree: ((text: string) => Root) | undefined

/** The grammar weighs an eighth of all that it takes to chat, and loads with the first text that needs it. */
export const loadGrammar = loadOnce(async () => {
  markdownTree = (await import('./grammar')).markdownTree
  writeStored(GRAMMAR_CACHED_KEY, '1')
})

/** A device that has fetched it once has it for nothing, and need not wait for that text. */
export function loadCachedGrammar(): void {
  if (readStored(GRAMMAR_CACHED_KEY)) loadGrammar().catch(() => {})
}

export const lacksGrammar = (text: string) => !markdownTree && MAY_BE_MARKDOWN.test(text)

function parseTree(text: string): Root {
  if (!MAY_BE_MARKDOWN.test(text)) return { type: 'root', children: text ? [paragraph(text)] : [] }
  return markdownTree && !isTangled(text) ? markdownTree(text) : plainTree(text)
}

function withInlineTokens(tree: Root): RootContent[] {
  markdownLineBreaks()(tree)
  markdownInlineTokens()(tree)
  return tree.children
}

export const parseBlocks = (text: string) => withInlineTokens(parseTree(text))
export const parsePlainBlocks = (text: string) => withInlineTokens(plainTree(text))

/** Where the line of this block begins, if nothing that follows can join it to the block before. */
function firmStart(text: string, block: RootContent): number {
  const offset = block.position?.start.offset
  // Until its first line is whole, "2" may yet become the next item of the list above.
  if (!offset || !text.includes('\n', offset)) return 0
  const lineStart = text.lastIndexOf('\n', offset) + 1
  const lineAbove = text.slice(text.lastIndexOf('\n', lineStart - 2) + 1, lineStart)
  return lineAbove.trim() ? 0 : lineStart
}

/** Parses a text that grows at its end. Finished blocks are parsed once, and stay the same objects. */
export function createGrowingParser(): (text: string) => RootContent[] {
  let settled = { text: '', blocks: [] as RootContent[] }
  return (text) => {
    if (!text.startsWith(settled.text)) settled = { text: '', blocks: [] }
    const rest = text.slice(settled.text.length)
    const fresh = parseBlocks(rest)
    const blocks = [...settled.blocks, ...fresh]
    const open = fresh.findLast((block) => firmStart(rest, block))
    if (open) {
      settled = {
        text: settled.text + rest.slice(0, firmStart(rest, open)),
        blocks: blocks.slice(0, blocks.indexOf(open)),
      }
    }
    return blocks
  }
}
