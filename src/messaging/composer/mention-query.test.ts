import { expect, test } from 'vitest'
import type { Participant } from '@/core/chat/participant'
import { candidateId, detectMentionQuery, insertMention, mentionCandidates } from './mention-query'

/** "|" marks the caret. */
const detect = (marked: string, chained?: boolean) =>
  detectMentionQuery(marked.replace('|', ''), marked.indexOf('|'), chained)

test.each([
  ['at the start', '@|', ''],
  ['in the middle of a text', 'hi @an|d more', 'an'],
  ['on a new line', 'hi\n@周|', '周'],
  ['right after a mention', '@ann@b|', 'b'],
  ['invisible characters count as nothing', '\uFEFF\u200B@a\u200Bn|', 'an'],
  ['not in an address', 'me@ex|', undefined],
  ['not right after other text', '我拍，@周|', undefined],
  ['not past a blank', '@an |', undefined],
  ['not past thirty characters', `@${'a'.repeat(31)}|`, undefined],
])('a mention is asked for: %s', (_, marked, query) => expect(detect(marked)?.query).toBe(query))

test('on the phone a mention needs a blank before it', () => expect(detect('@ann@b|', false)).toBeNull())

test.each([
  ['', 'all u0 u1 u2 u3 u4 u5'],
  ['AL', 'all u3'],
  ['U9', 'u9'],
  ['nobody', ''],
])('candidates for "%s"', (query, ids) => {
  const members = Array.from({ length: 10 }, (_, n) => ({ id: `u${n}`, name: n === 3 ? 'Sally' : 'Kim' }))
  const candidates = mentionCandidates(members as Participant[], query)
  expect(candidates.map(candidateId).join(' ')).toBe(ids)
  expect(mentionCandidates([], query)).toEqual([])
})

test.each([
  ['hi @a|', 'hi @ann '],
  ['hi @a|   ', 'hi @ann '],
  ['@a| and you', '@ann and you'],
  ['@bo@|', '@bo @ann '],
  ['请 @a|看一下', '请 @ann 看一下'],
])('picking in "%s"', (marked, result) => {
  const [text, query] = [marked.replace('|', ''), detect(marked)]
  const edit = query && insertMention(text, query, 'ann')
  expect(edit && text.slice(0, edit.start) + edit.text + text.slice(edit.end)).toBe(result)
})
