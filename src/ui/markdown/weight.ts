import type { Nodes, RootContent } from 'mdast'
import { toString as textOf } from 'mdast-util-to-string'
import { entityRefOf } from '@/core/text/entity-ids'
import { DIAGRAM_LANGUAGE, verbatim } from './verbatim'

/** A top-level node, and what it costs to draw: one for a plain element. */
export type Block = RootContent & { weight?: number }

export interface Passage {
  text: string
  /** The weight of the message's blocks before it. */
  spent: number
}

const MOST_WEIGHT = 3000
const MOST_DEPTH = 32

const CHIP_WEIGHTS = { cartifact: 20, cmention: 10, cmsgref: 6, cskype: 10, cemoji: 4 }

const RIGHT_TO_LEFT =
  /[\u0590-\u08FF\u200F\u202A-\u202E\u2066-\u2069\uFB1D-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}]/u

const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0

/** Beyond ASCII fonts must be found; accents and changes of direction cost by the square of a paragraph's. */
function textWeight(text: string): number {
  const intricate = RIGHT_TO_LEFT.test(text) ? text.length : count(text, /[\p{M}\p{Cf}\p{RI}]/gu)
  return text.length / 40 + count(text, /\P{ASCII}/gu) / 8 + (intricate / 40) ** 2 + count(text, /\n/g) / 2
}

function ownWeight(node: Nodes): number {
  switch (node.type) {
    case 'mirvox':
      return CHIP_WEIGHTS[node.data.hName]
    case 'image':
      return 20
    case 'inlineCode':
      return entityRefOf(node.value.trim()) ? CHIP_WEIGHTS.cartifact : 1
    case 'code':
      return (node.lang?.startsWith(DIAGRAM_LANGUAGE) ? 250 : 30) + textWeight(node.value)
    // Short rows are padded, so the cells that were written say nothing.
    case 'table':
      return 10 + 2 * node.children.length * (node.align?.length ?? 0)
    case 'paragraph':
    case 'heading':
    case 'tableCell':
      return 0.5 + textWeight(textOf(node))
    case 'footnoteReference':
    case 'footnoteDefinition':
      return 1 + textWeight(node.label ?? '')
    case 'text':
      return 0
    default:
      return 1
  }
}

function weightOf(node: Nodes, depth = 0): number {
  if (depth > MOST_DEPTH) return Infinity
  const children: Nodes[] = 'children' in node ? node.children : []
  return children.reduce((sum, child) => sum + weightOf(child, depth + 1), ownWeight(node))
}

/** The blocks that the page can draw in one task, and then the rest of the text as it was written. */
export function withinBudget(blocks: RootContent[], { text, spent }: Passage): Block[] {
  const kept: Block[] = []
  let room = MOST_WEIGHT - spent
  for (const block of blocks) {
    const weight = weightOf(block)
    room -= weight
    if (room < 0) return [...kept, verbatim(text.slice(block.position?.start.offset))]
    kept.push({ ...block, weight })
  }
  return kept
}
