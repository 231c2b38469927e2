// A run as a developer reads it, from its own steps and its lines in the ledger.
import type { Iso } from '@/core/api/common'
import type { AgentRun, AgentRunEvent, WorkspaceFile } from '@/core/api/employees/observability'
import { unitsToCredits } from '@/core/rules/billing/credits'
import type { App } from '../app'
import { priceOf, UNITS_PER_YUAN, YUAN_PER_DOLLAR } from '../billing/prices'
import type { ModelCall } from '../billing/records'
import { avatarUrlOf } from '../company/participants'
import { found } from '../http/refusal'
import { pairId } from '../ids'
import { cut } from '../messaging/views'
import { fromNow, MINUTE, now } from '../time'
import { memoriesOf } from './memories'
import type { EmployeeRecord, RunRecord, RunStep } from './records'
import { skillsOf } from './work-methods'

const STALLED_AFTER_MS = 10 * MINUTE
const PAYLOAD_CHARS = 400

export const TRIAGE_PURPOSE = 'inbox-triage'

export const modelCallsOf = ({ db }: App, run: RunRecord) =>
  db.usage.by('run', run.id).filter((use) => use.kind === 'model')
export const dollarsOf = (call: ModelCall) => (priceOf(call) ?? 0) / UNITS_PER_YUAN / YUAN_PER_DOLLAR

const payload = (text: string) =>
  text.length > PAYLOAD_CHARS ? { text: cut(text, PAYLOAD_CHARS), length: text.length, truncated: true } : text

export function agentRunStatus({ status, steps, startedAt }: RunRecord): AgentRun['status'] {
  const stalled = status === 'running' && (steps.at(-1)?.at ?? startedAt) < fromNow(-STALLED_AFTER_MS)
  return stalled ? 'stalled' : status
}

/** To operators a run that fell silent is stuck, also once a restart of the server has ended it. */
export const operatorRunStatus = (run: RunRecord): AgentRun['status'] =>
  run.failureKind === 'orphaned' ? 'stalled' : agentRunStatus(run)

export function toAgentRun(app: App, run: RunRecord): AgentRun {
  const { id, startedAt, endedAt, steps, summary, activity } = run
  const employee = found(app.db.employees.get(run.employeeId), 'Employee')
  return {
    id,
    agentName: employee.name,
    agentAvatarUrl: avatarUrlOf(app, employee),
    status: agentRunStatus(run),
    startedAt,
    durationMs: Date.parse(endedAt ?? now()) - Date.parse(startedAt),
    stage: endedAt ? undefined : (activity ?? run.cause),
    error: run.error ?? run.failureKind,
    summary,
    inboxCount: Math.max(1, steps.filter(({ kind }) => kind === 'input').length),
    toolCallCount: steps.filter(({ kind }) => kind === 'tool').length,
    tokenCount: modelCallsOf(app, run).reduce(
      (sum, { tokens }) => sum + (tokens ? tokens.input + tokens.cachedInput + tokens.output : 0),
      0,
    ),
  }
}

/** Each turn but the last has asked for one tool. */
export function eventsOf(app: App, run: RunRecord): AgentRunEvent[] {
  const { config } = found(app.db.employees.get(run.employeeId), 'Employee')
  const stepsOf = (kind: RunStep['kind']) => run.steps.filter((each) => each.kind === kind)
  const [inputs, tools, answers] = [stepsOf('input'), stepsOf('tool'), stepsOf('message')]
  const calls = modelCallsOf(app, run)
  const turns = calls.filter(({ purpose }) => purpose !== TRIAGE_PURPOSE)
  const events: AgentRunEvent[] = []
  const add = (
    createdAt: Iso,
    kind: string,
    title: string,
    data?: AgentRunEvent['data'],
    level: AgentRunEvent['level'] = 'info',
  ) => events.push({ id: pairId(run.id, String(events.length)), createdAt, level, kind, title, data })

  add(
    run.startedAt,
    'run.started',
    run.activity ?? run.cause,
    { cause: run.cause, conversationId: run.conversationId, workItemId: run.workItemId },
    'debug',
  )
  for (const { model, tokens } of calls.filter((call) => !turns.includes(call)))
    add(run.startedAt, 'triage.decided', model, { tokens, woke: run.status !== 'skipped' }, 'debug')
  turns.forEach((call, index) => {
    const { id, at, model, tokens, status, credits, latencyMs } = call
    const [hop, tool, previous] = [index + 1, tools[index], tools[index - 1]]
    const callId = `call-${hop}`
    const input = previous
      ? [{ type: 'function_call_output', callId: `call-${index}`, output: payload(previous.text) }]
      : inputs.map(({ text }) => ({ role: 'user', content: [{ type: 'input_text', text: payload(text) }] }))
    const instructions = payload(config.systemPrompt ?? config.jobDescription ?? '')
    add(index ? at : run.startedAt, 'model.request', model, {
      model,
      hop,
      previousResponseId: turns[index - 1]?.id,
      instructions,
      input,
    })
    const response = {
      model,
      hop,
      responseId: id,
      status,
      latencyMs,
      usage: tokens && { input_tokens: tokens.input + tokens.cachedInput, output_tokens: tokens.output },
      outputText: hop === turns.length ? payload(answers.map(({ text }) => text).join('\n\n')) : '',
      toolCalls: tool ? [{ name: tool.title, callId }] : [],
      costUsd: dollarsOf(call),
      credits: credits === null ? null : unitsToCredits(credits),
    }
    add(at, 'model.response', `${model} · $${dollarsOf(call).toFixed(4)}`, response, status === 'ok' ? 'info' : 'warn')
    if (tool) add(at, `tool.${tool.title}`, tool.title, { hop, callId, ok: true, output: payload(tool.text) })
  })
  if (run.endedAt)
    add(
      run.endedAt,
      `run.${run.status}`,
      run.error ?? run.failureKind ?? run.summary ?? run.status,
      undefined,
      run.status === 'failed' ? 'error' : 'info',
    )
  return events
}

/** What it reads as it works. Memories of private chats are left out: a look at those is audited, on its page. */
export function workspaceOf(app: App, employee: EmployeeRecord): WorkspaceFile[] {
  const { systemPrompt, jobDescription, engine, model, tools } = employee.config
  const updatedAt = employee.hiredAt
  const files = [
    { path: 'INSTRUCTIONS.md', body: systemPrompt ?? jobDescription ?? '', updatedAt },
    {
      path: 'config.json',
      body: JSON.stringify({ engine, model, tools, policies: employee.policies }, null, 2),
      updatedAt,
    },
    ...memoriesOf(app, employee)
      .filter(({ privateOf }) => !privateOf)
      .map((memory) => ({ ...memory, path: `memory/${memory.path}` })),
    ...skillsOf(app, employee),
  ]
  return files.map(({ path, body, updatedAt }) => ({
    path,
    body,
    updatedAt,
    size: Buffer.byteLength(body),
    lineCount: body ? body.split('\n').length : 0,
  }))
}
