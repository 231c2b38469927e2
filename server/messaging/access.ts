import type { App } from '../app'
import { employeeOf } from '../company/participants'
import { maySeeProject } from '../company/project-access'
import { membersOf } from '../http/membership'
import { conflict, found } from '../http/refusal'
import { type Call, recordOf } from '../http/route'
import type { Audience } from '../realtime/hub'
import type { ConversationRecord, MessageRecord } from './records'
import { hasLeft } from './views'

export const conversationsOf = (call: Call) =>
  call.db.conversations
    .by('company', call.company.id)
    .filter((each) => each.members.includes(call.user.id) && !hasLeft(call, each, call.user.id))

/** Private threads have no people in them, so this never finds one. */
export function myConversation(call: Call, id?: string): ConversationRecord {
  const conversation = recordOf(call, call.db.conversations, 'Conversation', id)
  return found(conversation.members.includes(call.user.id) && conversation, 'Conversation')
}

export function myMessage(call: Call): { message: MessageRecord; conversation: ConversationRecord } {
  const message = found(call.db.messages.get(call.param('messageId')), 'Message')
  return { message, conversation: myConversation(call, message.conversationId) }
}

export const isProjectArchived = ({ db }: App, projectId: string | null) =>
  db.projects.get(projectId)?.status === 'archived'

export const isReadOnly = (app: App, conversation: ConversationRecord) =>
  conversation.archived !== null || isProjectArchived(app, conversation.projectId)

/** The conversation, if the employee can still write in it. */
export function openTo(app: App, conversationId: string | undefined, employeeId: string | null) {
  const conversation = app.db.conversations.get(conversationId)
  if (!conversation || !employeeOf(app, conversation.companyId, employeeId)) return undefined
  return conversation.members.includes(employeeId ?? '') && !isReadOnly(app, conversation) ? conversation : undefined
}

export function requireActiveProject(app: App, projectId: string | null): void {
  if (isProjectArchived(app, projectId)) throw conflict('The project is archived', 'project_archived')
}

/** Where something new is to stand. */
export function readProjectId(call: Call): string | null {
  const projectId = call.body.optionalText('projectId')
  if (projectId)
    found(call.db.projects.get(projectId)?.companyId === call.company.id && maySeeProject(call, projectId), 'Project')
  requireActiveProject(call, projectId)
  return projectId
}

export function writable(app: App, conversation: ConversationRecord): ConversationRecord {
  requireActiveProject(app, conversation.projectId)
  if (conversation.archived) throw conflict('This group is archived', 'conversation_archived')
  return conversation
}

export function audienceOf(app: App, { kind, companyId, members }: ConversationRecord): Audience {
  if (kind !== 'whisper') return { companyId, members }
  const owners = membersOf(app, companyId).filter((member) => member.role === 'owner')
  return { companyId, members: owners.map((owner) => owner.userId) }
}
