import type { Participant } from '@/core/chat/participant'
import { Avatar } from '@/ui/avatars/avatar'
import { RowText } from '@/ui/row-text'

/** A participant's face and name at the head of a `kv-row`. */
export function MemberLine({ member, meta, size = 32 }: { member: Participant; meta?: string; size?: number }) {
  return (
    <>
      <span className="flex" aria-hidden>
        <Avatar p={member} size={size} showStatus={false} />
      </span>
      <RowText title={member.name} meta={meta} />
    </>
  )
}
