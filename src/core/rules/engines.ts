import { lookUp } from './values'

/** The engine that the platform runs itself, behind its own model gateway. */
export const MANAGED_ENGINE = 'tvh'
export const MANAGED_PROFILE = 'kovra-managed'
const MANAGED_MODEL_PREFIX = 'torvane-official/'
/** The choice "follow the computer's first available engine". */
export const INHERIT_ENGINE = '__inherit__'

export const ENGINE_DISPLAY_NAMES = {
  managed: '珂沃',
  claude: 'Claude Code',
  codex: 'Codex',
  grok: 'Grok Build',
  antigravity: 'Antigravity',
  tvh: 'Torvane Harness',
  hermes: 'Hermes',
}

export const engineLabel = (engineId: string) => lookUp(ENGINE_DISPLAY_NAMES, engineId) ?? engineId
