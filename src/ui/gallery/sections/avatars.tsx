import { useState } from 'react'
import { PRESENCE_STATUSES } from '@/core/rules/chat/presence'
import { AVATAR_LIBRARY_IDS, avatarLibraryUrl } from '@/core/rules/employees/avatars'
import { Avatar, AvatarStack, MiniAvatar } from '../../avatars/avatar'
import { AvatarPicker } from '../../avatars/avatar-picker'
import { GroupAvatar } from '../../avatars/group-avatar'
import { PeopleStack, PersonAvatar, PersonMiniAvatar, PersonPresenceBadge } from '../../avatars/person-avatar'
import { Button } from '../../button'
import { CHEN, EMPLOYEES, LIN, PEOPLE, YAN } from '../cast'
import { Specimen, useSample } from '../section'

const EVERYONE = [...PEOPLE.slice(0, 2), ...EMPLOYEES.slice(0, 2), ...PEOPLE.slice(2), ...EMPLOYEES.slice(2)]
const PICTURES = ['/everyone.png', ...AVATAR_LIBRARY_IDS.map(avatarLibraryUrl)]

const refuse = () => Promise.reject(new Error('The gallery saves nothing'))

export function Section() {
  const sample = useSample()
  const [picking, setPicking] = useState(false)
  return (
    <>
      <Specimen name="Avatar: a portrait, an initial, a digital employee">
        {[LIN, CHEN, YAN].flatMap((p) => [56, 38, 20].map((size) => <Avatar key={p.id + size} p={p} size={size} />))}
      </Specimen>
      <Specimen name="Presence">
        {EMPLOYEES.map((p, index) => (
          <Avatar key={p.id} p={p} statusOverride={PRESENCE_STATUSES[index]} />
        ))}
      </Specimen>
      <Specimen name="A picture that fails">
        <Avatar p={{ ...CHEN, avatarUrl: '/missing.jpg' }} />
        <Avatar p={{ ...YAN, avatarUrl: '/missing.jpg' }} />
      </Specimen>
      <Specimen name="GroupAvatar">
        {[0, 1, 2, 3, 4, 5, 6, 7, 11].map((count) => (
          <GroupAvatar key={count} ps={EVERYONE.slice(0, count)} />
        ))}
      </Specimen>
      <Specimen name="MiniAvatar, AvatarStack, PeopleStack">
        <MiniAvatar p={LIN} />
        <AvatarStack ps={EVERYONE} />
        <PeopleStack people={PEOPLE.slice(0, 3)} total={10} />
      </Specimen>
      <Specimen name="PersonAvatar, PersonMiniAvatar, PersonPresenceBadge">
        <PersonAvatar person={YAN} />
        <PersonMiniAvatar person={YAN} />
        <PersonPresenceBadge person={YAN} />
      </Specimen>
      <Specimen name="AvatarPicker; saving fails">
        <Button onClick={() => setPicking(true)}>{sample('Change picture', '更换头像')}</Button>
        {picking && (
          <AvatarPicker
            name={LIN.name}
            initial={LIN.initial}
            background={LIN.avatarBg}
            currentUrl={LIN.avatarUrl}
            onSave={refuse}
            onClose={() => setPicking(false)}
          />
        )}
      </Specimen>
      <Specimen name="Everyone, and the library">
        {PICTURES.map((avatarUrl) => (
          <Avatar key={avatarUrl} p={{ ...LIN, avatarUrl }} showStatus={false} />
        ))}
      </Specimen>
    </>
  )
}
