import type { Participant } from '@/core/chat/participant'
import { useBaseTranslate, useLocaleCode, useTranslate } from '@/core/i18n'
import { AGENT_LIST_STATUS_KEYS, presenceColor } from '@/core/rules/chat/presence'
import { lookUp } from '@/core/rules/values'
import { useUserId } from '@/core/session/session'
import { useApp } from '@/core/stores/app'
import { Avatar, useShownPresence } from '@/ui/avatars/avatar'
import { Badge, HumanBadge } from '@/ui/badge'
import { Popover } from '@/ui/layers/popover'
import { GroupArchiveAction, GroupMemberActions } from '../../gates/group-actions'
import { useGroupAdminView } from '../../gates/group-admin'
import './members.css'

interface MembersPopoverProps {
  members: readonly Participant[]
  anchor: Element
  group?: { id: string; title: string }
  onClose(): void
}

export function MembersPopover({ members, anchor, group, onClose }: MembersPopoverProps) {
  const t = useBaseTranslate()
  const locale = useLocaleCode()
  const userId = useUserId()
  const { view } = useGroupAdminView(group?.id ?? null)
  const admin = group && view && { conversationId: group.id, title: group.title, view }
  const sorted = members.toSorted(
    (a, b) => Number(a.kind === 'agent') - Number(b.kind === 'agent') || a.name.localeCompare(b.name, locale),
  )

  function openInfo(id: string) {
    useApp.getState().openAgentInfo(id)
    onClose()
  }

  return (
    <Popover
      className="kv-members"
      label={t('members.ariaLabel')}
      anchor={anchor}
      placement="bottom-end"
      gap={6}
      onClose={onClose}
    >
      <h3>{t(members.length === 1 ? 'members.countOne' : 'members.countOther', { n: members.length })}</h3>
      <ul className="kv-scroll">
        {sorted.map((member) => (
          <li key={member.id}>
            <MemberButton member={member} isMe={member.id === userId} onClick={() => openInfo(member.id)} />
            {admin && <GroupMemberActions {...admin} member={member} />}
          </li>
        ))}
      </ul>
      {admin && (
        <footer>
          <GroupArchiveAction {...admin} onDone={onClose} />
        </footer>
      )}
    </Popover>
  )
}

function MemberButton({ member, isMe, onClick }: { member: Participant; isMe: boolean; onClick(): void }) {
  const t = useBaseTranslate()
  const product = useTranslate()
  const presence = useShownPresence(member)
  const statusKey = lookUp(AGENT_LIST_STATUS_KEYS, presence)
  return (
    <button type="button" className="kv-member" disabled={isMe} onClick={onClick}>
      <span aria-hidden className="flex">
        <Avatar p={member} size={32} showStatus={false} />
      </span>
      <span className="min-w-0">
        <span className="flex items-center gap-1.5">
          <b className="kv-cut">{member.name}</b>
          {isMe && (
            <Badge tone="blue" compact>
              {t('members.youBadge')}
            </Badge>
          )}
          {!isMe && member.kind === 'human' && <HumanBadge />}
        </span>
        <small className="kv-cut">
          <span className="kv-presence-dot" style={{ backgroundColor: presenceColor(presence) }} />
          {statusKey ? t(statusKey) : product('status.idle')}
          {member.role && ` · ${member.role}`}
        </small>
      </span>
    </button>
  )
}
