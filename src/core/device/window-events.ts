// The events that rooms which don't know each other exchange on the window.

export const APPEARANCE_EVENT = 'mirvox:appearance'
/** Cancelable: a screen that takes the step back itself cancels it. */
export const HARDWARE_BACK_EVENT = 'mirvox:hardware-back'
export const OAUTH_TOKEN_EVENT = 'mirvox:oauth-token'
export const DEEP_LINK_EVENT = 'mirvox:deep-link'
/** The way this computer is used has changed. */
export const DESKTOP_PURPOSE_EVENT = 'kovra:desktop-purpose'
export const OPEN_UPDATER_EVENT = 'mirvox:open-updater'
export const WEB_LOGIN_CHANGED_EVENT = 'kovra:web-login-changed'
/** Both carry a conversation's id. */
export const LIVE_CALLS_CHANGED_EVENT = 'kovra:live-calls-changed'
export const LIVE_SCENE_RECHOOSE_EVENT = 'kovra:live-scene-rechoose'

declare global {
  interface WindowEventMap {
    [APPEARANCE_EVENT]: CustomEvent<'dark' | 'light'>
    [OAUTH_TOKEN_EVENT]: CustomEvent<string>
    [DEEP_LINK_EVENT]: CustomEvent<string>
    [WEB_LOGIN_CHANGED_EVENT]: CustomEvent<string>
    [LIVE_CALLS_CHANGED_EVENT]: CustomEvent<string>
    [LIVE_SCENE_RECHOOSE_EVENT]: CustomEvent<string>
  }
}

/** Every card of this sign-in request loads again. */
export function notifyWebLoginChanged(requestId: string): void {
  window.dispatchEvent(new CustomEvent(WEB_LOGIN_CHANGED_EVENT, { detail: requestId }))
}
