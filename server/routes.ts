import { profileRoutes } from './account/profile'
import { signInRoutes } from './account/sign-in'
import { invitationRoutes } from './company/invitations'
import { participantRoutes } from './company/participants'
import { settingsRoutes } from './company/settings'
import { uploadRoutes } from './files/uploads'
import { conversationRoutes } from './messaging/conversations'
import { groupRoutes } from './messaging/groups'
import { messageRoutes } from './messaging/messages'
import { pollRoutes } from './messaging/polls'
import { pushRoutes } from './messaging/push'

export const routes = [
  signInRoutes,
  profileRoutes,
  participantRoutes,
  settingsRoutes,
  uploadRoutes,
  conversationRoutes,
  messageRoutes,
  pollRoutes,
  groupRoutes,
  invitationRoutes,
  pushRoutes,
].flat()
