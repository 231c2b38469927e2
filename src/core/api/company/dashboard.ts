import type { WalletStatus } from '../billing/credits'
import type { ConversationRef } from '../chat/conversations'
import type { Iso } from '../common'
import type { DocumentRow } from '../knowledge/documents'
import { get } from '../request'
import type { ProjectRow } from '../work/projects'
import type { CardRef, WorkRow } from '../work/work-items'
import type { ActivityItem, AiContribution } from './activity'
import type { Person } from './participants'

export interface DashboardSetup {
  ready: boolean
  computers: { own: number; hosted: number; online: number }
  employees: number
  members?: number
  platformModel?: { enabled: boolean; status: WalletStatus }
}

export interface DashboardStats {
  activeWork: number
  openWork: number
  myOpenWork: number
  employees: { online: number; total: number; working: number }
  aiContribution: AiContribution
}

export interface ColleagueSummary {
  person: Person
  online: boolean | null
  currentWork: { title: string } | null
  currentWorkItem: { title: string } | null
  openWorkCount: number
  /** Tool ids. */
  tags: string[]
}

export interface ActionItem {
  id: string
  kind: 'assigned_work' | 'awaiting_reply' | 'run_failed' | 'dispatch_failed'
  at: Iso
  work?: CardRef
  conversation?: ConversationRef
  agent?: Person
  unreadCount?: number
  failedRuns?: number
  event?: { title: string }
}

export interface DashboardData {
  setup: DashboardSetup
  stats: DashboardStats
  employees: ColleagueSummary[]
  activeWork: WorkRow[]
  projects: ProjectRow[]
  actionsRequired: ActionItem[]
  activity: ActivityItem[]
  knowledge: DocumentRow[]
}

export const dashboard = () => get<DashboardData>('/kovra/dashboard')
