import { cut } from '../messaging/views'
import { now } from '../time'
import type { EmployeeRecord, RunStep } from './records'
import { modelCall, type Outcome } from './runs'
import type { Script } from './script'

/** The employee's instructions and memories, which every call reads from the cache. */
const STANDING_TOKENS = 6000
/** The last messages before the one that it answers. */
const CONTEXT_TOKENS = 1200

const tokensIn = (text: string) => Math.ceil(Buffer.byteLength(text) / 4)

export const step = (kind: RunStep['kind'], title: string, text: string): RunStep => ({
  at: now(),
  kind,
  title,
  text: cut(text, 500),
})

/** What playing a script comes to: a model call for its answer, and one more before it for a tool. */
export function outcomeOf(employee: EmployeeRecord, prompt: string, script: Script): Outcome {
  const { activity, tool, text = '', failure } = script
  const call = (read: string, written: string) =>
    modelCall(employee, {
      input: CONTEXT_TOKENS + tokensIn(read),
      cachedInput: STANDING_TOKENS,
      output: tokensIn(written),
    })
  if (failure) {
    const status = failure.failureKind === 'rate-limit' ? 'rate_limited' : 'failed'
    const calls: Outcome['calls'] = [{ ...call(prompt, ''), status, tokens: null }]
    return { status: 'failed', failureKind: failure.failureKind, error: failure.text, calls }
  }
  const found = tool?.detail ?? ''
  return {
    status: 'completed',
    summary: cut(text, 160),
    calls: [...(tool ? [call(prompt, JSON.stringify(tool))] : []), call(prompt + found, text)],
    steps: [...(tool ? [step('tool', tool.name, found)] : []), step('message', activity, text)],
  }
}
