import type { Feature } from '../feature'
import { deletionRoutes } from './deletion'
import { profileRoutes } from './profile'
import { signInRoutes } from './sign-in'

export const account: Feature = {
  routes: [...signInRoutes, ...profileRoutes, ...deletionRoutes],
}
