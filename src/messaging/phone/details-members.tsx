import { useState } from 'react'
import type { GroupAdminView } from '@/core/api/chat/groups'
import type { Conversation } from '@/core/chat/conversation'
import type { Participant } from '@/core/chat/participant'
import { useBaseTranslate } from '@/core/i18n'
import { useUserId } from '@/core/session/session'
import { useApp } from '@/core/stores/app'
import { Avatar } from '@/ui/avatars/avatar'
import { SearchField } from '@/ui/forms/search-field'
import { IconChevronRight } from '@/ui/icons'
import { EmptyState } from '@/ui/states'
import { GroupMemberActions } from '../gates/group-actions'
import { ProfileSection } from './profile-parts'

const MOST_WITHOUT_SEARCH = 5

interface DetailsMembersProps {
  conversation: Conversation
  members: Participant[]
  view: GroupAdminView | null
}

export function DetailsMembers({ conversation: { id, title }, members, view }: DetailsMembersProps) {
  const t = useBaseTranslate()
  const [search, setSearch] = useState('')
  const searchable = members.length > MOST_WITHOUT_SEARCH
  // A removal can take the field away with a text still in it.
  const query = searchable ? search.trim().toLowerCase() : ''
  const found = members.filter((member) => [member.name, member.id].some((text) => text.toLowerCase().includes(query)))
  const agentCount = members.filter(({ kind }) => kind === 'agent').length

  return (
    <ProfileSection title={t('mobchat.members')}>
      <ul className="kv-phone-tiles kv-phone-stats">
        <DetailsStatTile value={members.length} label={t('mobchat.statMembers')} />
        <DetailsStatTile value={agentCount} label={t('mobchat.statAgents')} />
        <DetailsStatTile value={members.length - agentCount} label={t('mobchat.statHumans')} />
      </ul>
      {searchable && (
        <SearchField
          label={t('mobchat.searchMembersPh')}
          clearLabel={t('mobchat.clearSearch')}
          value={search}
          onValueChange={setSearch}
        />
      )}
      <ul className="kv-phone-members">
        {found.map((member) => (
          <li key={member.id}>
            <MemberRow member={member} />
            <GroupMemberActions conversationId={id} title={title} member={member} view={view} />
          </li>
        ))}
      </ul>
      {query && found.length === 0 && <EmptyState>{t('mobchat.noMembersMatch', { query: search })}</EmptyState>}
    </ProfileSection>
  )
}

const DetailsStatTile = ({ value, label }: { value: number; label: string }) => (
  <li>
    <b>{value}</b> {label}
  </li>
)

function MemberRow({ member }: { member: Participant }) {
  const t = useBaseTranslate()
  const { id, name, role, kind } = member
  const isOwn = useUserId() === id
  return (
    <button type="button" className="kv-row" disabled={isOwn} onClick={() => useApp.getState().openAgentInfo(id)}>
      <Avatar p={member} size={32} />
      <span className="kv-row-main">
        <span className="kv-row-title kv-cut">
          {name} {isOwn && t('mobchat.youSuffix')}
        </span>
        <span className="kv-row-meta kv-cut">
          {role || t(kind === 'agent' ? 'common.agent' : 'mobchat.humanTeammate')}
        </span>
      </span>
      {!isOwn && <IconChevronRight />}
    </button>
  )
}
