import { readStored } from '../storage'

/** Fixed when the client is built; empty means the page's own origin. */
export const SERVER_ORIGIN: string = (import.meta.env.SERVER_ORIGIN ?? '').replace(/\/+$/, '')
export const API_BASE = `${SERVER_ORIGIN}/api`

export const SERVER_OVERRIDE_KEY = 'mirvox.serverUrl'

/** Where operators' requests go. Read at each request, so a changed override holds at once. */
export const adminServerOrigin = () => readStored(SERVER_OVERRIDE_KEY)?.replace(/\/+$/, '') || SERVER_ORIGIN

export const wsOrigin = () =>
  SERVER_ORIGIN
    ? SERVER_ORIGIN.replace(/^http/, 'ws')
    : `${location.protocol === 'https:' ? 'wss' : 'ws'}://${location.host}`
