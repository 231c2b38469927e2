export type BlueprintStatus = 'draft' | 'active' | 'deprecated' | 'retired'

/** One version of a template for digital employees. */
export interface BlueprintVersion {
  id: string
  version: number
  name: string
  status: BlueprintStatus
  roleTemplate?: string
}

export interface CompanyBlueprintAccess {
  blueprints: BlueprintVersion[]
  granted: string[]
  /** The version that a template's grant is held to. */
  pins?: Record<string, number>
}
