import { isAppUrl, isAuthAppUrl } from '../rules/addresses'
import { phonePlugin } from './bridge'
import { DEEP_LINK_EVENT, OAUTH_TOKEN_EVENT } from './window-events'

/** All of an address that may go to a log: the rest can carry a session token. */
export const schemeAndHost = (url: string) => /^[a-z][\w+.-]*:(?:\/\/[\w.-]*)?/i.exec(url)?.[0] ?? ''

function signInFragment(url: string): string {
  if (url.includes('#')) return url.slice(url.indexOf('#'))
  return url.includes('?') ? `#${url.slice(url.indexOf('?') + 1)}` : ''
}

/** The sign-in gate reads the session from the page's fragment. */
function finishSignIn(url: string): void {
  console.info('[native] OAuth deep link arrived')
  phonePlugin('Browser')
    ?.close()
    .catch(() => {})
  const fragment = signInFragment(url)
  if (!fragment) return
  history.replaceState(history.state, '', location.pathname + location.search + fragment)
  window.dispatchEvent(new CustomEvent(OAUTH_TOKEN_EVENT, { detail: fragment }))
}

/** Routes an address that the phone handed to the app. */
export function handleAppUrl(url: string): void {
  try {
    if (isAuthAppUrl(url)) finishSignIn(url)
    else if (isAppUrl(url)) window.dispatchEvent(new CustomEvent(DEEP_LINK_EVENT, { detail: url }))
  } catch (error) {
    // Only the error's name: the message of a refused address quotes the address.
    console.warn('[native] deep-link parse failed', schemeAndHost(url), error instanceof Error ? error.name : '')
  }
}
