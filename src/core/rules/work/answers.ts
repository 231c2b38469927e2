// A person's answer to the question that an employee's work waits for.
import type { TodoItem } from '../../api/inbox/todo'
import { keyOfCode, oneOf } from '../values'

export const MAX_ANSWER_CHARS = 8000
const ANSWER_ERRORS = [
  'question_not_pending',
  'question_answer_not_allowed',
  'answer_required',
  'answer_too_long',
] as const

/** As a comment on the work's card, or as a message in the chat with the employee. */
export type AnswerWay = 'card' | 'chat'

/** Nothing when the question went to someone else. */
export const answerVia = (question: { answerVia?: unknown } | null | undefined): AnswerWay | null =>
  oneOf(['card', 'chat'] as const, question?.answerVia, null)

export const todoAnswerVia = ({ kind, workItem, ref }: TodoItem) =>
  kind === 'question' && workItem ? answerVia(ref) : null

export function answerDraft(typed: string) {
  const text = typed.trim()
  const tooLong = text.length > MAX_ANSWER_CHARS
  return { text, tooLong, sendable: text !== '' && !tooLong }
}

export const answerErrorKey = (code: unknown) => keyOfCode('answer.err.', ANSWER_ERRORS, code)
export const answerHintKey = (way: AnswerWay | null) => (way ? (`answer.hint.${way}` as const) : 'wi.wait.inputHint')
