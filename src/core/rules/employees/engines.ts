import type { AgentConfig } from '../../api/company/participants'
import type { ComputerKind, ModelCatalog } from '../../api/computers/computers'
import { lookUp } from '../values'

/** The engine that the platform runs itself, behind its own model gateway. */
export const MANAGED_ENGINE = 'tvh'
export const MANAGED_PROFILE = 'kovra-managed'
const MANAGED_MODEL_PREFIX = 'torvane-official/'
/** The choice "follow the computer's first available engine". */
export const INHERIT_ENGINE = '__inherit__'

const ENGINE_DISPLAY_NAMES = {
  managed: '珂沃',
  claude: 'Claude Code',
  codex: 'Codex',
  grok: 'Grok Build',
  antigravity: 'Antigravity',
  tvh: 'Torvane Harness',
  hermes: 'Hermes',
}

export const engineLabel = (engineId: string) => lookUp(ENGINE_DISPLAY_NAMES, engineId) ?? engineId

type MaybeCatalog = ModelCatalog | null | undefined

/** How far the list of models that a computer reports can be believed. */
export function modelCatalogTrust(catalog: MaybeCatalog) {
  if (!catalog) return 'missing'
  if (!catalog.source || catalog.trustedModels) return 'reported'
  return catalog.source === 'presets' ? 'guessed' : 'unverified'
}

const FAST_MODE_MODELS = /^(?:opus|claude-opus-(?:4-8|5|5-5)(?:-\d{8})?)(?:\[1m\])?$/i

const engineModelSupportsFastMode = (engine: string | null | undefined, model: string | null | undefined) =>
  engine === 'codex' || (engine === 'claude' && FAST_MODE_MODELS.test(model?.trim() ?? ''))

interface ModelChoice {
  model?: string | null
  engineDefault?: string | null
  catalog?: MaybeCatalog
}

const effectiveAgentModel = ({ model, engineDefault, catalog }: ModelChoice) =>
  model?.trim() || engineDefault || catalog?.defaultModel || null

export function nativeFastModeAvailable({ engine, ...choice }: ModelChoice & { engine?: string | null }): boolean {
  const model = effectiveAgentModel(choice)
  const listed = choice.catalog?.models.find(({ id }) => id === model)
  return engineModelSupportsFastMode(engine, model) && listed?.supportsFastMode !== false
}

export const isManagedProfile = (profile: string | null | undefined) => profile === MANAGED_PROFILE
export const engineForProfile = (profile: string) => (isManagedProfile(profile) ? MANAGED_ENGINE : 'claude')

const isManagedModelId = (id: unknown) =>
  typeof id === 'string' && id.startsWith(MANAGED_MODEL_PREFIX) && id !== MANAGED_MODEL_PREFIX

/** What the editor offers under the managed profile: the gateway's models and no others. */
export function managedModelCatalog(catalog: MaybeCatalog): ModelCatalog {
  const ifManaged = (id: string | undefined) => (isManagedModelId(id) ? id : undefined)
  return {
    models: catalog?.models.filter(({ id }) => isManagedModelId(id)) ?? [],
    defaultModel: ifManaged(catalog?.defaultModel),
    defaultFastModel: ifManaged(catalog?.defaultFastModel),
    supportsCustom: false,
    fastModelScope: 'agent',
    source: catalog?.source ?? 'presets',
    trustedModels: true,
  }
}

type MaybeComputer = { kind: ComputerKind; availableEngines: readonly string[] } | null | undefined

export const hasManagedEngine = (computer: MaybeComputer) =>
  Boolean(computer && computer.kind !== 'cloud' && computer.availableEngines.includes(MANAGED_ENGINE))

/** The engine choice that the editor starts from. */
export function initialEngineChoice(agent: AgentConfig | null | undefined, computer: MaybeComputer): string {
  if (!agent || !computer || computer.kind === 'cloud') return INHERIT_ENGINE
  const { providerProfile, engine, engineInherit } = agent
  if (providerProfile) return engineForProfile(providerProfile)
  if (!engine || engine === 'managed' || !computer.availableEngines.includes(engine)) return INHERIT_ENGINE
  // Older records don't say whether they inherit.
  return (engineInherit ?? engine === computer.availableEngines[0]) ? INHERIT_ENGINE : engine
}
