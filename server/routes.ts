import { deletionRoutes } from './account/deletion'
import { profileRoutes } from './account/profile'
import { signInRoutes } from './account/sign-in'
import { companyRoutes } from './company/companies'
import { invitationRoutes } from './company/invitations'
import { participantRoutes } from './company/participants'
import { settingsRoutes } from './company/settings'
import { employeeAccessRoutes } from './employees/access'
import { uploadRoutes } from './files/uploads'
import { conversationRoutes } from './messaging/conversations'
import { emailRoutes } from './messaging/email'
import { groupRoutes } from './messaging/groups'
import { messageRoutes } from './messaging/messages'
import { pollRoutes } from './messaging/polls'
import { previewRoutes } from './messaging/previews'
import { privateThreadRoutes } from './messaging/private-threads'
import { pushRoutes } from './messaging/push'
import { searchRoutes } from './messaging/search'
import { approvalRoutes } from './work/approvals'
import { boardRoutes } from './work/boards'
import { calendarRoutes } from './work/calendar'
import { dashboardRoutes } from './work/dashboard'
import { documentRoutes } from './work/documents'
import { projectRoutes } from './work/projects'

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
  deletionRoutes,
  companyRoutes,
  employeeAccessRoutes,
  emailRoutes,
  searchRoutes,
  previewRoutes,
  privateThreadRoutes,
  approvalRoutes,
  boardRoutes,
  projectRoutes,
  documentRoutes,
  calendarRoutes,
  dashboardRoutes,
].flat()
