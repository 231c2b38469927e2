import { loadOnce } from '@/core/once'

export const loadRfbModule = loadOnce(() => import('./rfb-client'))
