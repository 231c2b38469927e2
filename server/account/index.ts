import type { Feature } from '../feature'
import { deletionRoutes } from './deletion'
import { profileRoutes } from './profile'
import { tables } from './records'
import { signInRoutes } from './sign-in'

export const account: Feature = {
  tables,
  routes: [...signInRoutes, ...profileRoutes, ...deletionRoutes],
}
