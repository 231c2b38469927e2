import type { MyAvatar, MyMemories, Preferences, Profile } from '@/core/api/account/me'
import type { RealtimeEvent } from '@/core/api/events'
import { validateDisplayName } from '@/core/rules/account/display-name'
import { AVATAR_LIBRARY_IDS, avatarLibraryUrl } from '@/core/rules/employees/avatars'
import { avatarUrlOf, employeesOf, nameOf } from '../company/participants'
import { storePortrait } from '../files/portraits'
import { companiesOf } from '../http/membership'
import { invalid } from '../http/refusal'
import { type Call, inCompany, type PersonCall, signedIn } from '../http/route'
import { everyoneIn } from '../realtime/hub'
import { newestFirst } from '../time'

const MAX_PREFERENCES_BYTES = 64 * 1024

const nameErrorCodes = {
  empty: 'kovra_display_name_empty',
  too_long: 'kovra_display_name_too_long',
  invalid_characters: 'kovra_display_name_invalid',
}

function tellColleagues(call: PersonCall, event: RealtimeEvent): void {
  for (const { id } of companiesOf(call, call.user.id)) call.hub.emit(everyoneIn({ companyId: id }), event)
}

function setAvatar(call: PersonCall, avatar: string | null): MyAvatar {
  const avatarUrl = avatarUrlOf(call, call.db.users.update(call.user, { avatar }))
  tellColleagues(call, { type: 'participants.avatar', participantId: call.user.id, avatarUrl })
  return { avatarUrl }
}

const myMemories = ({ db, company, user }: Call) =>
  db.memories
    .by('company', company.id)
    .filter(({ about, privateOf = user.id, batch }) => about === user.id && privateOf === user.id && !batch)

export const profileRoutes = [
  signedIn('PATCH /kovra/me/profile', (call): Profile => {
    const check = validateDisplayName(call.body.fields.name)
    if (!check.ok) throw invalid('This name cannot be used', nameErrorCodes[check.reason])
    const { name, initial } = check
    const { id } = call.db.users.update(call.user, { name })
    tellColleagues(call, { type: 'participants.renamed', participantId: id, name, initial })
    return { id, name, initial }
  }),

  signedIn('POST /kovra/me/avatar', (call) => setAvatar(call, storePortrait(call, null))),
  signedIn('PUT /kovra/me/avatar', (call) => {
    const preset = call.body.oneOf('preset', [...AVATAR_LIBRARY_IDS, null])
    return setAvatar(call, preset && avatarLibraryUrl(preset))
  }),

  signedIn('GET /me/preferences', ({ user }): Preferences => user.preferences),
  signedIn('PUT /me/preferences', ({ db, user, body, bytes }) => {
    if (bytes.length > MAX_PREFERENCES_BYTES) throw invalid('The preferences are too large')
    db.users.update(user, { preferences: body.fields })
  }),

  inCompany('GET /kovra/me/memories', (call): MyMemories => {
    const items = myMemories(call).map(({ agentId, path, body, updatedAt, conversationId }) => {
      const agentName = nameOf(call, agentId) ?? agentId
      const conversation = call.db.conversations.get(conversationId)
      const source = { conversationTitle: conversation && (conversation.title || agentName) }
      return { agentId, agentName, path, body, updatedAt, source }
    })
    const onComputers = employeesOf(call, call.company.id).filter(({ memory }) => memory?.onComputer).length
    return { items: newestFirst(items, (item) => item.updatedAt), onComputers }
  }),
]
