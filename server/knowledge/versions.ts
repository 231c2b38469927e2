// How the versions of one piece of knowledge stand to each other, and to their document.
import type { Supersedes } from '@/core/api/knowledge/knowledge'
import { isReviewPending } from '@/core/rules/knowledge/knowledge'
import { lineDiff } from '@/core/text/line-diff'
import type { App } from '../app'
import { hashOf } from '../ids'
import type { KnowledgeRecord } from './records'

const MAJOR_REWRITE_BELOW = 0.3
/** A longer diff helps no reviewer, who is shown both texts instead. */
const LONGEST_DIFF = 600

/** Oldest first. */
export const lineOf = ({ db }: App, { lineId }: KnowledgeRecord) => db.knowledge.by('line', lineId)
export const publishedIn = (line: readonly KnowledgeRecord[]) => line.find(({ status }) => status === 'published')
/** What is published, and what may follow it. A proposal that is older can only be rejected. */
export function liveIn(line: readonly KnowledgeRecord[]): KnowledgeRecord[] {
  const published = publishedIn(line)
  return line.filter(
    (item) => item === published || (isReviewPending(item) && item.version > (published?.version ?? 0)),
  )
}
export const pendingIn = (line: readonly KnowledgeRecord[]) => liveIn(line).findLast(isReviewPending)

export const holdsText = ({ content, draftHash }: KnowledgeRecord, text: string) =>
  content === text || draftHash === hashOf(text)

export function revertTarget({ db }: App, item: KnowledgeRecord): KnowledgeRecord | undefined {
  return item.status === 'published' ? db.knowledge.get(item.supersedesId) : undefined
}

/** By pairs of letters, so that a long line with one word changed counts as kept, in any language. */
function keptRatio(before: string, after: string): number {
  const pairsOf = (text: string) => Array.from(text.replace(/\s+/g, '').matchAll(/(?=(..))/gu), ([, pair]) => pair)
  const [old, present] = [pairsOf(before), new Set(pairsOf(after))]
  return old.length === 0 ? 1 : old.filter((pair) => present.has(pair)).length / old.length
}

const headingOf = (text: string) => text.match(/^#+ +(.*)/m)?.[1]

export function supersededBy(app: App, item: KnowledgeRecord, withDiff = false): Supersedes | null {
  const old = isReviewPending(item) ? publishedIn(lineOf(app, item)) : app.db.knowledge.get(item.supersedesId)
  if (!old) return null
  const kept = keptRatio(old.content, item.content)
  const diff = withDiff ? lineDiff(old.content, item.content) : undefined
  return {
    itemId: old.id,
    version: old.version,
    keptRatio: kept,
    // Nobody is asked to confirm what is then refused as too old.
    majorRewrite: kept < MAJOR_REWRITE_BELOW && old.version < item.version,
    headingChanged: headingOf(old.content) !== headingOf(item.content),
    diff: diff && diff.filter(({ op }) => op !== 'same').length <= LONGEST_DIFF ? diff : undefined,
  }
}
