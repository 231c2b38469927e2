import type { Iso, Named } from '../common'
import type { SessionPolicy } from '../employees/employees'
import type { TemplateConnectionSlot } from './connections'

export type BlueprintStatus = 'draft' | 'active' | 'deprecated' | 'retired'

export type RuntimeLocation = 'local_byoa' | 'hosted_byoa'
export type ModelSource = 'platform' | 'byok'

export interface TemplateParameter {
  name: string
  description: string
  required: boolean
  /** "members" is a comma-separated list of user ids. */
  kind?: 'members' | 'text'
}

export interface TemplateProgram extends Named {
  distribution: 'system' | 'runtime_pack' | 'component'
}

/** One version of a template for digital employees. In its texts, "{{name}}" stands for a parameter's value. */
export interface BlueprintVersion {
  id: string
  version: number
  name: string
  status: BlueprintStatus
  roleTemplate?: string
  personaTemplate: string
  responsibilityTemplate: string
  toolProfile: { tools: string[]; capabilityExclusions?: { wechat?: string[]; phone?: string[] } }
  modelPolicy: { model?: string; fastModel?: string; allowedModels: string[] }
  permissionProfile: Record<string, unknown>
  approvalPolicy: { tools?: string[]; risks?: string[] }
  evaluationProfile: { cases: ({ id: string } & Record<string, unknown>)[] }
  /** Its skill files, by path. */
  skillProfile: Record<string, string>
  parameters: TemplateParameter[]
  /** What an operator may give one of its employees. */
  eligibleTools?: string[]
  runtimeProfile?: {
    runtimes: RuntimeLocation[]
    modelSource: ModelSource[]
    /** Without any, only the platform's own. */
    engines?: string[]
    imageVariant?: 'browser'
    generalBase?: boolean
  }
  programs?: TemplateProgram[]
  /** The places in which its employees can be given a connection. */
  connections?: TemplateConnectionSlot[]
  sessionPolicy?: Partial<SessionPolicy>
  derivedFrom?: { id: string; version: number }
  /** Where it was published from. */
  source?: { repo?: string; commit?: string; path?: string }
  checksum?: string
  activeEmployees?: number
}

export interface CompanyBlueprintAccess {
  blueprints: BlueprintVersion[]
  granted: string[]
  /** The version that a template's grant is held to. */
  pins?: Record<string, number>
}

/** One version of a set of skill files that can be laid over any employee. */
export interface SkillPack {
  id: string
  version: number
  name: string
  description: string
  status: 'active' | 'draft'
  /** By path: a text, or a data URL. */
  skillProfile: Record<string, string>
  createdAt: Iso
}

export interface SkillPackMount {
  packId: string
  packVersion: number
  sourceKind: 'manual' | 'connector_binding'
  sourceRef?: string | null
  installedPaths: string[]
}
