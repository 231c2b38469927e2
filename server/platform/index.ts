import type { Feature } from '../feature'
import { directoryRoutes } from './directory'
import { userRoutes } from './users'

export const platform: Feature = {
  routes: [...userRoutes, ...directoryRoutes],
}
