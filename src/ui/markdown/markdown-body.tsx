import type { RootContent } from 'mdast'
import { memo, useEffect, useState } from 'react'
import { joinClassNames } from '../class-names'
import { drawEach, drawNode } from './draw-nodes'
import { createGrowingParser, lacksGrammar, loadGrammar, parseBlocks, parsePlainBlocks } from './parse'
import { rememberRecent } from './recent'
import { MessageConversationContext } from './reference-chips'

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

/** Until the grammar is there, and for good when it can't be fetched, the text is drawn plain. */
function useLacksGrammar(body: string): boolean {
  const [, setArrived] = useState(false)
  const lacks = lacksGrammar(body)
  useEffect(() => {
    if (lacks)
      loadGrammar().then(
        () => setArrived(true),
        () => {},
      )
  }, [lacks])
  return lacks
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
  const [parseGrowing] = useState(createGrowingParser)
  const plain = useLacksGrammar(body)
  // A finished answer keeps the blocks that it was written in, unless a link's definition may reach back into them.
  const parseFinished = body.includes(']:') ? parseBlocks : parseGrowing
  const parse = streaming ? parseGrowing : (text: string) => recentBlocks(text, () => parseFinished(text))
  const blocks = plain ? parsePlainBlocks(body) : parse(body)
  return (
    <MessageConversationContext value={conversationId}>
      <div className={joinClassNames('kv-markdown', bubbles && 'kv-bubbles')} data-unparsed={plain || undefined}>
        {bubbles ? drawEach(runsOf(blocks), streaming, drawRun) : drawBlocks(blocks, streaming)}
      </div>
    </MessageConversationContext>
  )
})

/** A text that isn't markdown, with its fenced code, references and emoji drawn all the same. */
export const PlainMessageBody = memo(({ body }: { body: string }) => (
  <div className="kv-markdown">{drawEach(parsePlainBlocks(body), false, drawNode)}</div>
))
