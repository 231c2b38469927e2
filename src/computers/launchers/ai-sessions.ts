import type { AiSessionItem } from '@/core/api/computers/terminals'
import { lookUp } from '@/core/rules/values'
import type { ComputerPanelTab } from '@/core/stores/computer-panel'
import { isRunning, isWaiting } from '../terminal/sessions'

const AI_SESSION_TOOL_NAMES = {
  grok: 'Grok Build',
  claude: 'Claude Code',
  codex: 'Codex',
  antigravity: 'Antigravity',
  cursor: 'Cursor',
  opencode: 'OpenCode',
  shell: '终端',
}
const SOURCE_SUFFIXES = { desktop_app: ' 桌面版', t3code: ' · 结构化' }

const toolName = ({ tool }: AiSessionItem) => lookUp(AI_SESSION_TOOL_NAMES, tool) ?? tool
export const toolText = (item: AiSessionItem) => toolName(item) + (lookUp(SOURCE_SUFFIXES, item.source) ?? '')

export function aiSessionSummary(items: readonly AiSessionItem[]): string {
  const [waiting, running] = [items.filter(isWaiting).length, items.filter(isRunning).length]
  if (waiting > 0)
    return running > waiting ? `${running} 个 AI 会话进行中 · ${waiting} 个待确认` : `${waiting} 个 AI 会话等待你确认`
  return running > 0 ? `${running} 个 AI 会话进行中` : `${items.length} 个最近完成的 AI 会话`
}

export const ANSWERS = {
  approve: { sign: '✓ ', label: '允许并继续' },
  approve_y: { sign: '', label: 'y 确认' },
  reject: { sign: '✕ ', label: '拒绝' },
  interrupt: { sign: '⏹ ', label: '停止' },
}

/** For a person who may control the computer. Without a session's name there is no address to answer to. */
export function answersFor(item: AiSessionItem): (keyof typeof ANSWERS)[] {
  if (!item.sessionName) return []
  const asks = isWaiting(item) && item.canQuickRespond
  if (item.source !== 't3code') return asks ? ['approve', 'approve_y', 'reject'] : []
  return asks ? ['approve', 'reject', 'interrupt'] : isRunning(item) ? ['interrupt'] : []
}

export interface Destination {
  tab: ComputerPanelTab
  sessionName?: string
  appHint?: string
}

export function destinationOf(item: AiSessionItem): Destination & { label: string } {
  const { openTarget, tool, source, threadId, sessionName } = item
  if (openTarget === 'desktop') {
    return tool === 'shell'
      ? { label: '打开远程桌面', tab: 'desktop' }
      : { label: `查看 ${toolName(item)}`, tab: 'desktop', appHint: tool }
  }
  if (openTarget === 't3code') return { label: '打开 AI 会话', tab: 't3code', sessionName: threadId ?? sessionName }
  // Nothing can attach to a session that has ended; the terminal's list goes on with it.
  return source === 'tmux' && isRunning(item)
    ? { label: '打开终端接管', tab: 'terminal', sessionName }
    : { label: '在终端继续', tab: 'terminal' }
}
