import { loadRfbModule } from './desktop/rfb-module'

/** Ahead of need, so that opening a desktop doesn't wait for code. */
export const preloadDesktop = (): void => void Promise.allSettled([loadRfbModule(), import('./window/desktop-overlay')])
