import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { useUserId } from '@/core/session/session'
import { type AvatarChoice, AvatarPicker } from '@/ui/avatars/avatar-picker'
import { setParticipantAvatar } from '@/ui/avatars/set-avatar'
import { useMyself } from '@/ui/avatars/use-myself'
import { Button } from '@/ui/button'
import { IconCamera } from '@/ui/icons'
import { EntryRow, Rows } from './settings'

export function AvatarChangeButton({ variant }: { variant: 'mobile' | 'desktop' }) {
  const t = useTranslate()
  const me = useMyself()
  const [picking, setPicking] = useState(false)
  if (!useUserId()) return null

  async function save(choice: AvatarChoice) {
    const { avatarUrl } = await (choice.kind === 'upload'
      ? extendedApi.uploadMyAvatar(choice.picture)
      : extendedApi.setMyAvatarPreset(choice.kind === 'preset' ? choice.id : null))
    setParticipantAvatar(me.id, avatarUrl)
    return avatarUrl
  }

  return (
    <>
      {variant === 'mobile' ? (
        <Rows>
          <EntryRow icon={<IconCamera />} label={t('avatar.change')} onClick={() => setPicking(true)} />
        </Rows>
      ) : (
        <Button size="small" onClick={() => setPicking(true)}>
          {t('avatar.change')}
        </Button>
      )}
      {picking && (
        <AvatarPicker
          name={me.name}
          initial={me.initial}
          background={me.avatarBg}
          currentUrl={me.avatarUrl ?? null}
          onSave={save}
          onClose={() => setPicking(false)}
        />
      )}
    </>
  )
}
