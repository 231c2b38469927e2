import type { ComponentType } from 'react'
import { IconBarChart, IconGrid, IconRobot } from '@/ui/icons'
import type { ConsolePage, ConsoleRoute } from '../routing/route'

interface ConsoleNavRow {
  group?: string
  label: string
  keywords: string
  /** Only for the rows of the phone's tab bar. */
  mobileIcon?: ComponentType
  mobileLabel?: string
  route: ConsoleRoute
}

// biome-ignore format: one a line
export const ConsoleNavTable: readonly ConsoleNavRow[] = [
  { label: '概览', keywords: 'overview 待处理 首页', mobileIcon: IconBarChart, route: { page: 'overview' } },
  { group: '客户', label: '企业', keywords: 'companies 客户 开通', mobileIcon: IconGrid, route: { page: 'companies' } },
  { group: '客户', label: '用户账号', keywords: 'users 用户 账号 管理员 删除申请', route: { page: 'users' } },
  { group: '交付', label: '数字员工', keywords: 'employees 员工 交付', mobileIcon: IconRobot, mobileLabel: '交付', route: { page: 'employees' } },
  { group: '交付', label: '电脑', keywords: 'computers 配对 运行环境', route: { page: 'computers' } },
  { group: '交付', label: '企业连接', keywords: 'connections 连接 凭据', route: { page: 'connections' } },
  { group: '交付', label: '需求与拆解', keywords: 'requirements decompositions 需求 拆解 岗位 资料', route: { page: 'requirements' } },
  { group: '产品', label: '数字员工模板', keywords: 'blueprints templates 模板 版本 授权', route: { page: 'blueprints' } },
  { group: '产品', label: '能力包', keywords: 'skill packs 技能包 能力包 挂载 通用底座', route: { page: 'skill-packs' } },
  { group: '产品', label: '远程 MCP', keywords: 'remote mcp 快照 工具 漂移 接入', route: { page: 'remote-mcp' } },
  { group: '产品', label: '本机程序', keywords: 'programs 程序 git python', route: { page: 'programs' } },
  { group: '产品', label: '软件组件', keywords: 'components 组件 发布 升级 微信 wechat 版本', route: { page: 'components' } },
  { group: '产品', label: '通话声音', keywords: 'voices voice 声音 音色 通话 实时 试听', route: { page: 'voices' } },
  { group: '运营', label: '运行观测', keywords: 'observability 观测 令牌 失败率 缓存', route: { page: 'observability' } },
  { group: '运营', label: '平台操作日志', keywords: 'audit 日志 审计', route: { page: 'audit' } },
]

export const ConsoleNavGroups = [...new Set(ConsoleNavTable.map(({ group }) => group))]
export const ConsoleMobileNavItems = ConsoleNavTable.filter(({ mobileIcon }) => mobileIcon)
export const ConsoleMoreNavItems = ConsoleNavTable.filter(({ mobileIcon }) => !mobileIcon)

export const consoleNavLabel = (page: ConsolePage) => ConsoleNavTable.find(({ route }) => route.page === page)?.label
