export function parseUrl(url: string | null | undefined, base?: string): URL | null {
  try {
    return new URL(url ?? '', base)
  } catch {
    return null
  }
}

/** With the port; the text itself when it has no host. */
export const urlHost = (url: string | null | undefined) => parseUrl(url)?.host || (url ?? '')

export const urlOrigin = (url: string | null | undefined) => parseUrl(url)?.origin ?? ''

export function isSameOrigin(a: string, b: string): boolean {
  const origin = urlOrigin(a)
  // Every "file:" or "data:" address has the origin "null", and no two of them are the same.
  return origin !== '' && origin !== 'null' && origin === urlOrigin(b)
}

const APP_URL_SCHEME = 'kovra'

export const appDeepLink = (path: string) => `${APP_URL_SCHEME}://${path.replace(/^\/+/, '')}`
export const authDeepLink = (fragment: string) => `${appDeepLink('auth')}#${fragment.replace(/^#/, '')}`

export const isAppUrl = (url: string) => /^kovra:/i.test(url)
export const isAuthAppUrl = (url: string) => /^kovra:\/\/auth(?:[/?#]|$)/i.test(url)
