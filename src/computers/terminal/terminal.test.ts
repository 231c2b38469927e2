// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { ReportedSession } from '@/core/api/computers/terminal-wire'
import type { AiSessionItem } from '@/core/api/computers/terminals'
import { extendedApi } from '@/core/api/extended'
import { useLocale } from '@/core/i18n'
import { MAIN_SESSION, parseTerminalSessionName } from '@/core/rules/computers/terminal-names'
import { ApiError } from '@/core/transport/api-error'
import { aiSessionSummary, answersFor } from '../launchers/ai-sessions'
import { directCooldownUntil } from './connection'
import { linksIn, stripTerminalReplies, wheelReports } from './input'
import { TerminalPanel } from './panel'
import { readReport } from './reports'
import { parseSessionLog, prepareTranscriptAnsi } from './session-log'
import { filterTerminalSessions, formatAgo, formatElapsed, mergeTerminalSessions, type SessionFilter } from './sessions'

useLocale.setState({ locale: 'zh-CN' })

test.each([
  ['hu-grok-abc1', 'human', 'grok', 'Grok Build · abc1'],
  ['xe-codex-7', 'agent', 'codex', 'Codex CLI · 7'],
  ['xe-login-claude', 'human', 'claude', '登录 Claude Code'],
  ['xe-login-shell', 'human', 'shell', 'xe-login-shell'],
  ['xe-shell-1', 'human', 'shell', 'xe-shell-1'],
])('the name %s is read', (name, origin, cli, title) => {
  expect(parseTerminalSessionName(name)).toEqual({ origin, cli, title })
})

const reported: ReportedSession[] = [
  { name: 'xe-codex-new', created: 9 },
  { name: 'hu-shell-pinned', createdAt: 2, pinned: true, archived: true },
  { name: 'xe-claude-asks', createdAt: 1, activityState: 'waiting_approval', branch: 'Postage' },
  { name: 'hu-shell-late', status: 'failed', createdAt: 1, finishedAt: 8 },
  { name: 'hu-shell-early', status: 'completed', createdAt: 5 },
  { name: 'hu-shell-filed', status: 'completed', archived: true, lastLine: 'postage' },
]

test.each<[SessionFilter, string, string[]]>([
  ['all', '', ['main', 'asks', 'pinned', 'current', 'new', 'late', 'early']],
  ['agent', '', ['asks', 'new']],
  ['waiting', '', ['asks']],
  ['archived', '', ['filed']],
  ['all', ' POSTAGE ', ['asks', 'filed']],
])('the list under %s and "%s"', (filter, query, names) => {
  const listed = filterTerminalSessions(mergeTerminalSessions(reported, 'hu-shell-current'), { filter, query })
  expect(listed.map(({ name }) => name.split('-').at(-1))).toEqual(names)
})

test('times read short', () => {
  const [now, hour] = [1e12, 3_600_000]
  expect([59_000, 36 * hour, 45 * 24 * hour].map((since) => formatAgo(now - since, now))).toEqual([
    '刚刚',
    '昨天',
    '1个月前',
  ])
  expect([
    formatElapsed(now - 65 * 60_000, undefined, now),
    formatElapsed(now, now + 59_999, 0),
    formatElapsed(now, now - 1, now, true),
  ]).toEqual(['1h 5m', '59s', ''])
})

test('a session that ended while its window could not hear it leaves its record over the main terminal', async () => {
  vi.spyOn(extendedApi, 'terminal').mockResolvedValue({ terminalAvailable: true })
  const asked = vi
    .spyOn(extendedApi, 'terminalSession')
    .mockImplementation((_, { tmuxSession }) =>
      tmuxSession === MAIN_SESSION ? new Promise(() => {}) : Promise.reject(new ApiError('Session not found', 404)),
    )
  const host = { computerId: 'c', controlling: false, canControl: true, onTakeControl: async () => {} }
  const panel = new TerminalPanel({ ...host, initialSession: 'xe-codex-7' })
  panel.show({ draw() {}, focus() {}, reset() {}, grid: () => ({ cols: 80, rows: 24 }) })
  await vi.waitFor(() => expect(asked).toHaveBeenCalledTimes(2))
  const transcript = { entry: { name: 'xe-codex-7' } }
  expect(panel.state).toMatchObject({ name: MAIN_SESSION, connection: 'connecting', transcript })
})

test('several presses while control is being taken start one session, the last', async () => {
  const host = { computerId: 'c', controlling: false, canControl: true, onTakeControl: async () => {} }
  const panel = new TerminalPanel({ ...host, initialSession: 'xe-codex-7' })
  const connect = vi.spyOn(panel, 'connect')
  await Promise.all((['claude', 'claude', 'codex'] as const).map((cli) => panel.createCliSession(cli)))
  expect(connect.mock.calls).toEqual([['xe-login-codex', 'codex']])
})

test.each([
  ['of the chat keeps the focus', '', 0],
  ['in its own window gives it up', 'kv-computer-room', 1],
])('when a terminal opens late, a field %s', async (_, className, taken) => {
  class Relay {
    static OPEN = 1
    readyState = 1
    onopen = () => {}
    constructor() {
      setTimeout(() => this.onopen())
    }
    send() {}
  }
  vi.stubGlobal('WebSocket', Relay)
  directCooldownUntil.set('c', Infinity)
  vi.spyOn(extendedApi, 'terminal').mockResolvedValue({ terminalAvailable: true })
  vi.spyOn(extendedApi, 'terminalSession').mockResolvedValue({ path: '/' } as never)
  document.body.innerHTML = `<div class="${className}"><input></div>`
  document.querySelector('input')?.focus()
  const focus = vi.fn()
  const panel = new TerminalPanel({ computerId: 'c', controlling: true, canControl: true, onTakeControl: vi.fn() })
  panel.show({ draw() {}, focus, reset() {}, grid: () => ({ cols: 80, rows: 24 }) })
  await vi.waitFor(() => expect(panel.state.connection).toBe('open'))
  expect(focus).toHaveBeenCalledTimes(taken)
})

test("the emulator's answers about itself are not typed; keys are", () => {
  const replies = '\x1b[?1;2c\x1b[>0;276;0c\x1bP>|name\x1b\\\x1b]11;rgb:00/00/00\x07'
  expect(stripTerminalReplies(`a${replies}\x1b[A\x1b`)).toBe('a\x1b[A\x1b')
  expect(wheelReports(-20, { cols: 81, rows: 1 })).toBe('\x1b[<64;40;1M'.repeat(8))
  expect(linksIn('see https://a.example/b.c. (http://d.example)')).toEqual([
    { address: 'https://a.example/b.c', index: 4 },
    { address: 'http://d.example', index: 28 },
  ])
})

test('a log falls into turns at its headings', () => {
  expect(parseSessionLog('before\n## 人类\n### no\n##no\n## Codex\n  ## Claude Code \n\nyes\n')).toEqual([
    { role: 'other', heading: '', body: 'before' },
    { role: 'user', heading: '人类', body: '### no\n##no' },
    { role: 'other', heading: 'Codex', body: '' },
    { role: 'assistant', heading: 'Claude Code', body: 'yes' },
  ])
  expect(parseSessionLog(' \n')).toEqual([])
  expect(['a\nb\r\n', '\x1b[1;1Ha\n'].map(prepareTranscriptAnsi)).toEqual(['a\r\nb\r\n', '\x1b[1;1Ha\n'])
})

test('a report that is odd is dropped, whole or in part', () => {
  expect(['{', 'null', '{"type":"session_created"}', '{"type":"news"}'].map(readReport)).toEqual([
    null,
    null,
    null,
    null,
  ])
  expect(readReport('{"type":"sessions","sessions":[null,{"name":"main"}],"clis":7}')).toEqual({
    type: 'sessions',
    sessions: [{ name: 'main' }],
  })
})

test('the card in a chat counts, and offers only the answers that can be sent', () => {
  const asks = {
    status: 'running',
    activityState: 'waiting_approval',
    source: 'tmux',
    canQuickRespond: true,
    sessionName: 'a',
  } as AiSessionItem
  const [works, done] = [
    { ...asks, activityState: 'working' },
    { ...asks, status: 'completed' },
  ] as const
  expect([[asks, works], [asks], [done, done]].map(aiSessionSummary)).toEqual([
    '2 个 AI 会话进行中 · 1 个待确认',
    '1 个 AI 会话等待你确认',
    '2 个最近完成的 AI 会话',
  ])
  expect([asks, { ...asks, source: 't3code' as const }, { ...asks, sessionName: '' }, works].map(answersFor)).toEqual([
    ['approve', 'approve_y', 'reject'],
    ['approve', 'reject', 'interrupt'],
    [],
    [],
  ])
})
