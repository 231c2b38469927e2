import { useShallow } from 'zustand/react/shallow'
import type { Conversation } from '@/core/chat/conversation'
import { knownMembers, otherMemberId } from '@/core/chat/participant'
import { useBaseTranslate } from '@/core/i18n'
import { INFO_STATUS_KEYS } from '@/core/rules/chat/presence'
import { useUserId } from '@/core/session/session'
import { useApp } from '@/core/stores/app'
import { useParticipants } from '@/core/stores/participants'
import { Pressable } from '@/ui/touch/pressable'
import { GroupArchiveAction } from '../gates/group-actions'
import { useGroupAdminView } from '../gates/group-admin'
import { type ConversationAction, conversationActions } from '../list/conversation-actions'
import { DetailsMembers } from './details-members'
import { GroupHero } from './group-hero'
import { MobileProfileHeader } from './phone-header'
import { ParticipantHero, ToolsAndBiography } from './profile-parts'
import { useOpenConversation } from './use-open-conversation'

export function MobileChatDetails() {
  const t = useBaseTranslate()
  const conversation = useOpenConversation()
  if (!conversation) return null
  return (
    <div className="kv-phone kv-phone-sheet">
      <MobileProfileHeader title={t('mobchat.details')} onBack={() => useApp.getState().pushMobileStack('chat')} />
      <Details key={conversation.id} conversation={conversation} />
    </div>
  )
}

function Details({ conversation }: { conversation: Conversation }) {
  const t = useBaseTranslate()
  const { id, kind, title } = conversation
  const otherId = otherMemberId(conversation.members, useUserId())
  const members = useParticipants(useShallow(({ byId }) => knownMembers(conversation.members, byId)))
  const other = kind === 'group' ? undefined : members.find((member) => member.id === otherId)
  const { view, reload } = useGroupAdminView(id)
  const [mute, leave] = conversationActions(conversation, 'details')

  return (
    <div className="kv-phone-page kv-scroll">
      {kind === 'group' && <GroupHero group={conversation} members={members} />}
      {other && (
        <ParticipantHero
          participant={other}
          size={96}
          role={other.role}
          statusKeys={INFO_STATUS_KEYS}
          otherStatus={other.status}
        />
      )}
      {mute && <ActionLine action={mute} />}
      {kind !== 'direct' && <DetailsMembers conversation={conversation} members={members} view={view} />}
      {other && (
        <ToolsAndBiography participant={other} toolsTitle={t('mobchat.tools')} aboutTitle={t('mobchat.about')} />
      )}
      <GroupArchiveAction conversationId={id} title={title} view={view} onDone={reload} />
      {leave && <ActionLine action={leave} hint={t('mobchat.agentsContinueWithout')} />}
    </div>
  )
}

function ActionLine({ action, hint }: { action: ConversationAction; hint?: string }) {
  return (
    <Pressable className="kv-phone-line" data-destructive={action.destructive} onClick={action.onSelect}>
      {action.icon}
      <span>
        {action.label}
        {hint && <small className="kv-row-meta">{hint}</small>}
      </span>
    </Pressable>
  )
}
