import type { ActivityItem, AiContribution } from './activity'
import type { Iso } from './common'
import type { ConversationRef } from './conversations'
import type { WalletStatus } from './credits'
import type { DocumentRow } from './documents'
import type { Person } from './participants'
import type { ProjectRow } from './projects'
import { get } from './request'
import type { CardRef, WorkRow } from './work-items'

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

export const dashboardApi = {
  dashboard: () => get<DashboardData>('/kovra/dashboard'),
}
