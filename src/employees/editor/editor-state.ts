// What the editor's choices come to, and which requests a save makes of them.
import { api } from '@/core/api'
import type { DetectedEngine, ModelCatalog } from '@/core/api/computers/computers'
import { normalizeParticipant, type Participant } from '@/core/chat/participant'
import {
  engineForProfile,
  hasManagedEngine,
  INHERIT_ENGINE,
  initialEngineChoice,
  isManagedProfile,
  MANAGED_ENGINE,
  managedModelCatalog,
  nativeFastModeAvailable,
} from '@/core/rules/employees/engines'
import { AVATAR_COLORS, isConfigLocked, selfServeHireErrorKey, stripLockedFields } from '@/core/rules/employees/hiring'
import { lookUp } from '@/core/rules/values'
import type { Computer } from '@/core/stores/computers'

export interface EditorValues {
  name: string
  role: string
  systemPrompt: string
  bio: string
  avatarBg: string
  profile: string
  model: string
  fastModel: string
  fastMode: boolean
  /** Until the person chooses, these two follow the stored employee and the computers as they arrive. */
  computerId?: string
  engineChoice?: string
}

export const NO_MODELS = { model: '', fastModel: '', fastMode: false }

export const initialValues = (agent: Participant | null): EditorValues => ({
  name: agent?.name ?? '',
  role: agent?.role ?? '',
  systemPrompt: agent?.systemPrompt ?? '',
  bio: agent?.bio ?? '',
  avatarBg: agent?.avatarBg ?? AVATAR_COLORS[0],
  profile: agent?.providerProfile ?? '',
  model: agent?.model ?? '',
  fastModel: agent?.fastModel ?? '',
  fastMode: agent?.nativeFastMode ?? false,
})

/** They make sense together only. */
export const RUNTIME_FIELDS = [
  'computerId',
  'engineChoice',
  'profile',
  'model',
  'fastModel',
  'fastMode',
] satisfies (keyof EditorValues)[]

/** As a colleague may have saved the employee meanwhile. The store's `refresh` keeps a failure to itself. */
export async function newestOf(agent: Participant): Promise<Participant> {
  const newest = (await api.getParticipants()).find(({ id }) => id === agent.id)
  return newest ? normalizeParticipant(newest) : agent
}

interface EditorSetting {
  agent: Participant | null
  computers: Computer[]
  /** A free company has no use of cloud computers. */
  free: boolean
  fastModeFlag: boolean
}

function editorModelCatalog(profile: string, engine: DetectedEngine | undefined): ModelCatalog | undefined {
  if (isManagedProfile(profile)) return managedModelCatalog(engine?.modelCatalog)
  if (!profile) return engine?.modelCatalog
  const { model, fastModel } = engine?.providerProfiles?.find(({ id }) => id === profile) ?? {}
  return {
    models: [],
    defaultModel: model ?? undefined,
    defaultFastModel: fastModel ?? undefined,
    supportsCustom: true,
    fastModelScope: 'agent',
  }
}

export function runtimeView(values: EditorValues, { agent, computers, free, fastModeFlag }: EditorSetting) {
  const isCloud = ({ kind }: Computer) => kind === 'cloud'
  const sorted = computers.toSorted((a, b) => Number(isCloud(b)) - Number(isCloud(a)) || a.name.localeCompare(b.name))
  const cloudId = sorted.find(isCloud)?.id
  const computerId =
    values.computerId ?? agent?.computerId ?? (free ? sorted.find((each) => !isCloud(each))?.id : cloudId)
  const computer = sorted.find(({ id }) => id === computerId)
  const home = sorted.find(({ id }) => id === agent?.computerId)
  const engineChoice = values.engineChoice ?? initialEngineChoice(agent, home)
  const engine = engineChoice === INHERIT_ENGINE ? (computer?.availableEngines[0] ?? 'claude') : engineChoice
  const detected = computer?.detectedEngines.find(({ id }) => id === engine)
  const catalog = editorModelCatalog(values.profile, detected)
  const defaults = values.profile ? undefined : computer?.engineDefaults?.[engine]
  const locked = Boolean(agent?.configLocked || agent?.runtimeConfigLocked)
  const paired = computer !== undefined && !isCloud(computer)
  return {
    offered: sorted.filter((each) => !(free && isCloud(each))),
    cloudId,
    computerId,
    computer,
    home,
    engineChoice,
    engine,
    profiles: detected?.providerProfiles ?? [],
    catalog,
    defaults,
    locked,
    paired,
    showsFastMode: fastModeFlag && !locked && paired && (engine === 'codex' || engine === 'claude'),
    fastModeAvailable: nativeFastModeAvailable({
      engine,
      model: values.model,
      engineDefault: defaults?.model,
      catalog,
    }),
  }
}

export type RuntimeView = ReturnType<typeof runtimeView>

export function choosingComputer(
  target: Computer,
  { profile }: EditorValues,
  { locked, engineChoice }: RuntimeView,
): Partial<EditorValues> {
  const computerId = target.id
  if (locked) return { computerId, engineChoice }
  if (isManagedProfile(profile) && hasManagedEngine(target)) return { computerId, engineChoice: MANAGED_ENGINE }
  return { computerId, engineChoice: INHERIT_ENGINE, profile: '', ...NO_MODELS }
}

/** The employee is saved all the same, with the computer's default engine. */
export class EnginePinRejected extends Error {
  constructor(readonly engine: string) {
    super(engine)
  }
}

export async function saveAgentEditor(
  agent: Participant | null,
  values: EditorValues,
  view: RuntimeView,
  requestId: string,
): Promise<void> {
  const { name, role, systemPrompt, bio, avatarBg, profile } = values
  const { locked, paired, engineChoice, cloudId } = view
  const computerId = view.computerId ?? cloudId
  const inherits = !profile && engineChoice === INHERIT_ENGINE
  const pinned = profile ? engineForProfile(profile) : inherits ? undefined : engineChoice
  const [engine, inherit, providerProfile] = [paired ? pinned : undefined, paired && inherits, profile || null]
  const identity = { name, role, systemPrompt, bio, avatarBg }
  const models = {
    model: values.model.trim() || null,
    fastModel: values.fastModel.trim() || null,
    nativeFastMode: view.showsFastMode ? view.fastModeAvailable && values.fastMode : undefined,
  }
  function requirePinned(taken: { engine?: string }) {
    if (engine && taken.engine !== engine) throw new EnginePinRejected(engine)
  }

  const runtime = { ...models, providerProfile, engine, inherit }
  if (!agent)
    return requirePinned(await api.createAgent({ ...identity, ...runtime, requestId, computerId: computerId ?? null }))

  const inherited = initialEngineChoice(agent, view.computer) === INHERIT_ENGINE
  const engineChanged = paired && (inherits !== inherited || (!inherits && pinned !== agent.engine))
  const runtimeChanged = !locked && (engineChanged || profile !== (agent.providerProfile ?? ''))
  const moves = computerId !== undefined && (computerId !== (agent.computerId ?? cloudId) || runtimeChanged)
  const changes = locked || moves ? identity : { ...identity, ...models }
  await api.updateAgent(agent.id, isConfigLocked(agent) ? stripLockedFields(changes) : changes)
  if (!moves) return
  if (locked) await api.assignAgentComputer(agent.id, { computerId })
  else requirePinned(await api.assignAgentComputer(agent.id, { computerId, ...runtime }))
}

const SAVE_ERROR_KEYS = {
  platform_provisioning_only: 'emp.platformOnly',
  config_locked: 'emp.lockedRefused',
  runtime_config_locked: 'emp.runtimeLocked',
  employee_computer_incompatible: 'emp.computerIncompatible',
} as const

/** Seats and contracts refuse this hire in the same words as a self-serve one. */
export const agentSaveErrorKey = (code: unknown) => lookUp(SAVE_ERROR_KEYS, code) ?? selfServeHireErrorKey({ code })
