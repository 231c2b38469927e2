import { useState } from 'react'
import { api } from '@/core/api'
import type { AvatarSubject } from '@/ui/avatars/avatar-face'
import { type AvatarChoice, AvatarPicker } from '@/ui/avatars/avatar-picker'
import { setParticipantAvatar } from '@/ui/avatars/set-avatar'
import { Button } from '@/ui/button'
import { IconCamera } from '@/ui/icons'

async function savePortrait(agentId: string, choice: AvatarChoice): Promise<string | null> {
  const { url } = await (choice.kind === 'upload'
    ? api.uploadAgentAvatar(agentId, choice.picture)
    : api.setAgentAvatarPreset(agentId, choice.kind === 'preset' ? choice.id : null))
  setParticipantAvatar(agentId, url)
  return url
}

/** The picture is saved at once, apart from the form that holds this button. */
export function PortraitButton({ face, label }: { face: AvatarSubject; label: string }) {
  const [picking, setPicking] = useState(false)
  return (
    <>
      <Button size="small" icon={<IconCamera />} onClick={() => setPicking(true)}>
        {label}
      </Button>
      {picking && (
        <AvatarPicker
          name={face.name}
          initial={face.initial}
          background={face.avatarBg}
          currentUrl={face.avatarUrl ?? null}
          onSave={(choice) => savePortrait(face.id, choice)}
          onClose={() => setPicking(false)}
        />
      )}
    </>
  )
}
