import { brandText, getLocale, translate } from './i18n'

// Browsers and web views word these failures each in their own way.
const NETWORK_FAILURE = /^(failed to fetch|fetch failed|networkerror|load failed)|net::ERR_/i
const CHUNK_LOAD_ERROR_PATTERNS = [
  /Failed to fetch dynamically imported module/i,
  /Importing a module script failed/i,
  /error loading dynamically imported module/i,
  /Unable to preload CSS/i,
  /Loading chunk [\w-]+ failed/i,
]

/** The code isn't out of reach but gone, with the release that this page belongs to. */
export class OutdatedPageError extends Error {
  override name = 'ChunkLoadError'
}

export const isChunkLoadError = (error: unknown) =>
  error instanceof Error &&
  (error.name === 'ChunkLoadError' || CHUNK_LOAD_ERROR_PATTERNS.some((pattern) => pattern.test(error.message)))

/** A request, or code, got no answer at all. */
export const isNetworkFailure = (error: unknown) =>
  isChunkLoadError(error) || (error instanceof Error && !('status' in error) && NETWORK_FAILURE.test(error.message))

/** The text of whatever was thrown, for a person to read. */
export function errorMessage(error: unknown): string {
  if (error instanceof OutdatedPageError) return translate('common.outdated')
  if (isNetworkFailure(error)) return brandText(getLocale(), 'kovra.auth.unreachable')
  return error instanceof Error ? error.message : String(error)
}
