import type { RootContent } from 'mdast'
import { memo, useState } from 'react'
import { joinClassNames } from '../class-names'
import { drawEach, drawNode } from './draw-nodes'
import { createGrowingParser, parsePlainBlocks } from './parse'
import { rememberRecent } from './recent'
import { MessageConversationContext } from './reference-chips'
import { useAnswer } from './use-answer'

const recentBlocks = rememberRecent<RootContent[]>(200_000)

const Block = memo(({ node, wet }: { node: RootContent; wet: boolean }) => drawNode(node, wet))

const drawBlocks = (blocks: RootContent[], wet: boolean) =>
  drawEach(blocks, wet, (node, wetBlock) => <Block node={node} wet={wetBlock} />)

const isCode = ([first]: RootContent[]) => first?.type === 'code'

/** Each code block by itself, and whatever lies between two of them together. */
function runsOf(blocks: RootContent[]): RootContent[][] {
  const runs: RootContent[][] = []
  for (const block of blocks) {
    const last = runs.at(-1)
    if (last && !isCode(last) && !isCode([block])) last.push(block)
    else runs.push([block])
  }
  return runs.length ? runs : [[]]
}

const drawRun = (run: RootContent[], wet: boolean) =>
  isCode(run) ? drawBlocks(run, wet) : <div className="kv-bubble">{drawBlocks(run, wet)}</div>

/** Nothing until the first parse is done, and for good when the grammar can't be fetched. */
function useBlocks(body: string, streaming: boolean): RootContent[] | undefined {
  const [parser] = useState(createGrowingParser)
  const known = recentBlocks.recall(body) ?? parser.now(body, streaming)
  const later = useAnswer(known ? null : `${streaming} ${body}`, () => parser.later(body, streaming))
  const isAnswered = later?.text === `${streaming} ${body}`
  const blocks = known ?? (isAnswered ? later.answer : parser.newestOf(body))
  if (!streaming && (known || isAnswered)) recentBlocks.keep(body, blocks)
  return blocks
}

interface MarkdownBodyProps {
  body: string
  conversationId?: string | null
  /** The text is still being written: only its last block is parsed again, and its newest words are wet ink. */
  streaming?: boolean
  /** As a message: running text stands in bubbles, and code between them, so that no card lies in a card. */
  bubbles?: boolean
}

export const MarkdownBody = memo(({ body, conversationId = null, streaming = false, bubbles }: MarkdownBodyProps) => {
  const parsed = useBlocks(body, streaming)
  const blocks = parsed ?? parsePlainBlocks(body)
  return (
    <MessageConversationContext value={conversationId}>
      <div className={joinClassNames('kv-markdown', bubbles && 'kv-bubbles')} data-unparsed={!parsed || undefined}>
        {bubbles ? drawEach(runsOf(blocks), streaming, drawRun) : drawBlocks(blocks, streaming)}
      </div>
    </MessageConversationContext>
  )
})

/** A text that isn't markdown, with its fenced code, references and emoji drawn all the same. */
export const PlainMessageBody = memo(({ body }: { body: string }) => (
  <div className="kv-markdown">{drawEach(parsePlainBlocks(body), false, drawNode)}</div>
))
