import type { PresenceStatus } from '@/core/api/company/participants'
import { useUserId } from '@/core/session/session'
import { isComputerOn, useComputers } from '@/core/stores/computers'
import { AvatarCount, AvatarFace, type AvatarSubject } from './avatar-face'

/** Whoever looks at the screen is available; an employee whose computer is off rests, whatever it last said. */
export function useShownPresence({ id, kind, status = 'resting', computerId }: AvatarSubject): PresenceStatus {
  const isMe = useUserId() === id && kind === 'human'
  const computerIsOff = useComputers(({ byId, loaded }) => {
    if (!computerId) return false
    const computer = byId[computerId]
    return computer ? computer.kind !== 'cloud' && !isComputerOn(computer.status) : loaded
  })
  if (isMe) return 'avail'
  return computerIsOff ? 'resting' : status
}

interface AvatarProps {
  p: AvatarSubject
  size?: number
  showStatus?: boolean
  statusOverride?: PresenceStatus
  ringColor?: string
  className?: string
}

export function Avatar({ size = 44, showStatus = true, statusOverride, ...face }: AvatarProps) {
  const presence = useShownPresence(face.p)
  return <AvatarFace {...face} size={size} light={showStatus ? (statusOverride ?? presence) : undefined} />
}

export function MiniAvatar({ size = 28, ...face }: Pick<AvatarProps, 'p' | 'size' | 'ringColor'> & { title?: string }) {
  return <AvatarFace {...face} size={size} className="kv-avatar-ringed" />
}

export function AvatarStack({ ps, size = 28, max = 4 }: { ps: readonly AvatarSubject[]; size?: number; max?: number }) {
  return (
    <span className="kv-stack">
      {ps.slice(0, max).map((p) => (
        <MiniAvatar key={p.id} p={p} size={size} />
      ))}
      {ps.length > max && <AvatarCount size={size}>+{ps.length - max}</AvatarCount>}
    </span>
  )
}
