import type { Iso, Open } from '../common'
import { del, get, path, post, put } from '../request'

/** "cloud" is the product's own, "vps" is hosted by the platform, any other belongs to the customer. */
export type ComputerKind = Open<'cloud' | 'vps' | 'local'>
export type ComputerStatus = Open<'online' | 'busy' | 'standby' | 'offline'>

export interface CatalogModel {
  id: string
  label: string
  recommendedFor?: ('big' | 'small')[]
  supportsFastMode?: boolean
  reasoningEfforts?: string[]
}

export interface ModelCatalog {
  models: CatalogModel[]
  defaultModel?: string
  defaultFastModel?: string
  supportsCustom?: boolean
  fastModelScope?: Open<'agent'>
  source?: Open<'presets'>
  trustedModels?: boolean
  supportsEmployeeModelPins?: boolean
  supportsReasoningEffort?: boolean
  stale?: boolean
}

export interface EngineModels {
  model?: string | null
  fastModel?: string | null
}

export interface ProviderProfile extends EngineModels {
  id: string
  label: string
}

export interface DetectedEngine {
  id: string
  browser?: boolean
  desktop?: boolean
  /** Of the runtime package that the engine came with. */
  runtimeVersion?: string
  desktopMode?: Open<'multi_slot'>
  providerProfiles?: ProviderProfile[]
  modelCatalog?: ModelCatalog
  programs?: { id: string }[]
}

/** By engine id. */
export type EngineDefaults = Record<string, EngineModels>

export interface ComputerRef {
  id: string
  name: string
  kind: ComputerKind
  status: ComputerStatus
}

export interface ApiComputer extends ComputerRef {
  /** The first is the computer's default engine. */
  available_engines?: string[] | null
  detected_engines?: DetectedEngine[] | null
  engines_detected_at?: Iso | null
  last_seen_at?: Iso | null
  paired_at?: Iso | null
  daemon_version?: string | null
  latest_daemon_version?: string | null
  daemon_supervised?: boolean | null
  daemon_outdated?: boolean | null
  engine_defaults?: EngineDefaults
}

export interface PairingCode {
  code: string
  expiresInSeconds: number
}

export const getComputers = () => get<ApiComputer[]>('/computers')
export const requestPairingCode = () => post<PairingCode>('/computers', {})
export const rotatePairingCode = () => post<PairingCode>('/computers/pairing-code/rotate')
export const renameComputer = (id: string, name: string) => put(path`/kovra/computers/${id}/name`, { name })
export const deleteComputer = (id: string) => del(path`/computers/${id}`)
export const repairComputer = (id: string) => post<{ code: string }>(path`/computers/${id}/repair`, {})
export const requestComputerEngineDetect = (id: string) => post(path`/computers/${id}/detect`, {})
export const getEngineDefaults = (id: string) =>
  get<{ defaults: EngineDefaults }>(path`/computers/${id}/engine-defaults`)
export const updateEngineDefaults = (id: string, defaults: EngineDefaults) =>
  put(path`/computers/${id}/engine-defaults`, { defaults })
