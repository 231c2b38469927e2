// An employee may ask a person to sign in to a web site on the employee's computer.

export const WEB_LOGIN_POLL_MS = 4000
export const WEB_LOGIN_CODE_RESEND_S = 60
export const WEB_LOGIN_MAX_FIELD_CHARS = 512

export const WEB_LOGIN_ENDED_KEYS = {
  logged_in: 'webLogin.endedLoggedIn',
  done: 'webLogin.endedDone',
  cancelled: 'webLogin.endedCancelled',
  left: 'webLogin.endedLeft',
  timeout: 'webLogin.endedTimeout',
  wrong_page: 'webLogin.endedWrongPage',
  busy: 'webLogin.endedBusy',
  page_gone: 'webLogin.endedGone',
  interrupted: 'webLogin.endedInterrupted',
  withdrawn: 'webLogin.endedWithdrawn',
} as const

export const WEB_LOGIN_ERROR_KEYS = {
  web_login_disabled: 'webLogin.errDisabled',
  busy: 'webLogin.errBusy',
  finished: 'webLogin.errFinished',
  expired: 'webLogin.errExpired',
  no_computer: 'webLogin.errNotReady',
} as const

/** Login pages space out their labels for the look of it: "登 录". */
export const collapseCjkSpaces = (text: string) => text.replace(/([\u3400-\u9FFF])\s+(?=[\u3400-\u9FFF])/g, '$1').trim()
