import { profileRoutes } from './account/profile'
import { signInRoutes } from './account/sign-in'
import { participantRoutes } from './company/participants'
import { settingsRoutes } from './company/settings'
import { uploadRoutes } from './files/uploads'
import { conversationRoutes } from './messaging/conversations'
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
  pushRoutes,
].flat()
