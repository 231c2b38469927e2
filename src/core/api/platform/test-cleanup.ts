import type { Iso, Named, Titled } from '../common'

export interface TestScope {
  companyId: string
  projectId: string
  agentIds: string[]
}

export interface TestCleanupSetup {
  registered: { projectId: string; projectName: string; agentIds: string[] }[]
  projects: Named[]
  agents: Named[]
}

export interface TestCleanupCandidates {
  groups: (Titled & { eligible: boolean })[]
  works: (Titled & { eligible: boolean })[]
  runs: { id: string; status: string; eligible: boolean }[]
  truncated: boolean
}

export type TestCleanupSelection = Record<'groups' | 'works' | 'runs', string[]>

export interface TestCleanupPreviewResult {
  token: string
  total: number
  counts: Record<string, number>
  /** What stays because something refers to it. */
  held: { table: string; key: unknown; reason: string }[]
  sha256: string
  expiresAt: Iso
}

export interface TestCleanupApplyResult {
  alreadyApplied: boolean
  deleted: number
  held: number
}
