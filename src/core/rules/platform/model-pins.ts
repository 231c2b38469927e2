// Which main model and reasoning effort an operator may fix for an employee.
import type { ModelCatalog } from '../../api/computers/computers'
import { isOneOf, listOf } from '../values'

export const COMPATIBILITY_ENGINES = ['grok', 'antigravity']
const MODEL_PIN_ENGINES = ['claude', 'codex', ...COMPATIBILITY_ENGINES]
const EFFORT_LEVELS = ['none', 'minimal', 'low', 'medium', 'high', 'xhigh', 'max']

/** `null` follows the default. */
export interface ModelPin {
  model: string | null
  reasoningEffort: string | null
  /** The model is the customer's own choice, and stays theirs. */
  keepExisting?: boolean
}

export interface PinnableModel {
  id: string
  label: string
  reasoningEfforts: string[]
}

export const EMPTY_MODEL_PIN: ModelPin = { model: null, reasoningEffort: null }

/** One that runs outside the sandbox. */
export const isCompatibilityEngine = (engine: string | null | undefined) => isOneOf(COMPATIBILITY_ENGINES, engine)
export const supportsModelPin = (engine: string | null | undefined) => isOneOf(MODEL_PIN_ENGINES, engine)
const orderEfforts = (efforts: unknown) => EFFORT_LEVELS.filter((level) => listOf(efforts).includes(level))

export function normaliseModelPin(pin: ModelPin, options: readonly PinnableModel[]): ModelPin {
  const option = options.find(({ id }) => id === pin.model)
  if (!option) return EMPTY_MODEL_PIN
  return { ...pin, reasoningEffort: option.reasoningEfforts.find((each) => each === pin.reasoningEffort) ?? null }
}

const VARIANT_ID = /^(.+)-(low|medium|high|xhigh|max)$/
const VARIANT_LABEL = /\s*\((?:low|medium|high|xhigh|max)\)$/i

/** For an engine that lists each effort of a model as a model of its own. */
function foldVariants(models: PinnableModel[]): PinnableModel[] {
  const folded = models.map((model) => {
    const id = VARIANT_ID.exec(model.id)?.[1]
    const variants = id ? models.filter((each) => VARIANT_ID.exec(each.id)?.[1] === id) : []
    const reasoningEfforts = orderEfforts(variants.map((each) => VARIANT_ID.exec(each.id)?.[2]))
    if (!id || !variants[0] || reasoningEfforts.length < 2) return model
    return { id, label: variants[0].label.replace(VARIANT_LABEL, ''), reasoningEfforts }
  })
  return [...new Map(folded.map((model) => [model.id, model])).values()]
}

export function pinnableModelOptions(
  engine: string | null | undefined,
  catalog: ModelCatalog | undefined,
): PinnableModel[] {
  if (!supportsModelPin(engine) || !catalog?.trustedModels) return []
  const { supportsEmployeeModelPins, supportsReasoningEffort } = catalog
  if (!supportsEmployeeModelPins && !supportsReasoningEffort) return []
  const models = catalog.models.map(({ id, label, reasoningEfforts }) => ({
    id,
    label,
    reasoningEfforts: supportsReasoningEffort ? orderEfforts(reasoningEfforts) : [],
  }))
  return engine === 'antigravity' && supportsReasoningEffort ? foldVariants(models) : models
}
