import type { Feature } from '../feature'
import { companyRoutes } from './companies'
import { invitationRoutes } from './invitations'
import { orgRoutes } from './org'
import { orgChangeRoutes } from './org-changes'
import { participantRoutes } from './participants'
import { settingsRoutes } from './settings'

export const company: Feature = {
  routes: [
    ...companyRoutes,
    ...invitationRoutes,
    ...orgRoutes,
    ...orgChangeRoutes,
    ...participantRoutes,
    ...settingsRoutes,
  ],
  repair: ({ members, users }) => members.remove(members.all().filter(({ userId }) => !users.get(userId))),
}
