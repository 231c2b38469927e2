import type { ReactNode } from 'react'
import { lookUp } from '@/core/rules/values'

export interface RemoteMcpPreset {
  key: string
  /** The colour of its icon's tile. */
  bg: string
  title: string
  desc: string
  id: string
  name: string
  endpointUrl: string
  authScheme: 'bearer' | 'none'
  custom?: boolean
}

const named = (key: string, title: string, bg: string, endpointUrl: string, desc: string): RemoteMcpPreset => ({
  key,
  title,
  bg,
  endpointUrl,
  desc,
  id: `${key}-mcp`,
  name: title,
  authScheme: 'bearer',
})

// biome-ignore format: one a line
export const RemoteMcpPresets: RemoteMcpPreset[] = [
  named('github', 'GitHub', '#EEF0F3', 'https://api.githubcopilot.com/mcp/', '读取仓库、检索 Issue 与 PR，写入需人工审批'),
  named('notion', 'Notion', '#F4F2EE', 'https://mcp.notion.com/mcp', '检索与整理企业知识库、页面和数据库记录'),
  named('linear', 'Linear', '#ECEDFB', 'https://mcp.linear.app/mcp', '查询项目排期、需求状态与研发任务单'),
  named('feishu', '飞书', '#E8F0FF', 'https://mcp.feishu.cn/mcp', '对接飞书远程 MCP 服务查询文档与业务数据'),
  { ...named('custom', '自定义远程 MCP', '#E3F4F1', '', '填入 HTTPS 地址或直接粘贴 mcpServers JSON'), id: '', name: '', custom: true },
]

const line = { fill: 'none', strokeWidth: 1.8, strokeLinecap: 'round', strokeLinejoin: 'round' } as const

const GithubIcon = (
  <path
    fill="#181717"
    d="M12 1a11 11 0 0 0-3.5 21.4c.6.1.8-.2.8-.5v-2c-3.1.7-3.7-1.4-3.7-1.4-.5-1.3-1.2-1.6-1.2-1.6-1-.7.1-.7.1-.7 1.1.1 1.7 1.1 1.7 1.1 1 1.7 2.6 1.2 3.2.9.1-.7.4-1.2.7-1.5-2.4-.3-5-1.2-5-5.4 0-1.2.4-2.2 1.1-3-.1-.3-.5-1.4.1-2.9 0 0 .9-.3 3 1.1a10.5 10.5 0 0 1 5.5 0c2.1-1.4 3-1.1 3-1.1.6 1.5.2 2.6.1 2.9.7.8 1.1 1.8 1.1 3 0 4.2-2.6 5.1-5 5.4.4.3.7 1 .7 2v3.2c0 .3.2.6.8.5A11 11 0 0 0 12 1Z"
  />
)
const NotionIcon = (
  <g {...line} stroke="#191919">
    <rect x="3" y="3" width="18" height="18" rx="2.5" fill="#fff" />
    <path d="M8.5 16.5v-9l7 9v-9" />
  </g>
)
const LinearIcon = (
  <path
    fill="#5E6AD2"
    d="M4.5 5.4a10 10 0 1 1 14.1 14.1ZM3.5 6.8l13.7 13.7-1.9.9L2.6 8.7ZM2.2 10.6l11.2 11.2-2.7.1-8.6-8.6ZM2.9 16.2l4.9 4.9a10 10 0 0 1-4.9-4.9Z"
  />
)
const FeishuIcon = (
  <>
    <path fill="#00D6B9" d="M4.5 3.5h10c1.5 1.6 2.6 3.6 3.2 5.6l-4.9 4C10.9 9.3 8.1 6.1 4.5 3.5Z" />
    <path fill="#133C9A" d="M9 14.5c3.5-1.7 5.2-5.7 9.2-6.1 1.7-.1 3.3.2 4.8 1-2.2 2.4-2.6 5.6-5.3 7.6Z" />
    <path fill="#3370FF" d="M1.5 8.8c4 3.9 8.3 6.4 13 7.2 1.9.3 3.6-.3 4.9-1.4-3.4 6.4-11.9 7.8-17.9 3.8Z" />
  </>
)
const GenericMcpIcon = (
  <path
    {...line}
    stroke="#0F8A7A"
    d="M7 3v4m6-4v4M4.5 7h11v3a5.5 5.5 0 0 1-11 0ZM10 15.5V17a3.5 3.5 0 0 0 3.5 3.5H16m0 0a2.2 2.2 0 1 0 4.4 0 2.2 2.2 0 0 0-4.4 0"
  />
)

const MARKS: Record<string, ReactNode> = {
  github: GithubIcon,
  notion: NotionIcon,
  linear: LinearIcon,
  feishu: FeishuIcon,
}

const RemoteMcpAppIcon = ({ app, size = 22 }: { app: string; size?: number }) => (
  <svg aria-hidden="true" viewBox="0 0 24 24" width={size} height={size}>
    {lookUp(MARKS, app) ?? GenericMcpIcon}
  </svg>
)

export const PresetFace = ({ preset }: { preset: RemoteMcpPreset }) => (
  <>
    <span className="kv-app-tile" style={{ background: preset.bg }}>
      <RemoteMcpAppIcon app={preset.key} />
    </span>
    <b>{preset.title}</b>
    <span className="kv-hint">{preset.desc}</span>
  </>
)
