/** Fixed when the client is built; empty means the page's own origin. */
export const SERVER_ORIGIN: string = (import.meta.env.SERVER_ORIGIN ?? '').replace(/\/+$/, '')
export const API_BASE = `${SERVER_ORIGIN}/api`

export const wsOrigin = () =>
  SERVER_ORIGIN
    ? SERVER_ORIGIN.replace(/^http/, 'ws')
    : `${location.protocol === 'https:' ? 'wss' : 'ws'}://${location.host}`
