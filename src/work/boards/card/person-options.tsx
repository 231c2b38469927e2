import type { Participant } from '@/core/chat/participant'
import { useBaseTranslate, useLocaleCode } from '@/core/i18n'
import { useUserId } from '@/core/session/session'
import { useUsableAgentFilter } from '@/core/stores/usable-agents'
import { MiniAvatar } from '@/ui/avatars/avatar'
import { IconButton } from '@/ui/button'
import { Combobox } from '@/ui/forms/combobox'
import type { SelectOption } from '@/ui/forms/option-list'
import { IconClose } from '@/ui/icons'
import { useActivePeople } from '../../people'

export function usePersonOption(): (person: Participant) => SelectOption {
  const t = useBaseTranslate()
  const userId = useUserId()
  return (person) => ({
    value: person.id,
    label: person.name.trim() || person.id,
    alias: person.id,
    icon: <MiniAvatar p={person} size={20} />,
    hint: person.kind === 'agent' ? t('common.agent') : t(person.id === userId ? 'common.you' : 'common.human'),
  })
}

export function AssigneePicker({ value, onChange }: { value: string | null; onChange(id: string | null): void }) {
  const t = useBaseTranslate()
  const [userId, locale, isUsable, optionOf] = [useUserId(), useLocaleCode(), useUsableAgentFilter(), usePersonOption()]
  const rank = ({ id, kind }: Participant) => (id === userId ? 0 : 1) + Number(kind === 'agent')
  const people = useActivePeople()
    .filter((person) => isUsable(person) || person.id === value)
    .sort((a, b) => rank(a) - rank(b) || a.name.localeCompare(b.name, locale))
  const assignee = people.find(({ id }) => id === value)
  return (
    <>
      {assignee && <MiniAvatar p={assignee} size={26} />}
      <Combobox
        ariaLabel={t('boards.assignee')}
        value={assignee?.id ?? ''}
        options={[{ value: '', label: t('boards.unassigned') }, ...people.map(optionOf)]}
        searchPlaceholder={t('boards.searchAssignees')}
        emptyText={t('boards.noMatchingTeammate')}
        onValueChange={(id) => onChange(id || null)}
      />
      {value && (
        <IconButton label={t('boards.clearAssignee')} onClick={() => onChange(null)}>
          <IconClose />
        </IconButton>
      )}
    </>
  )
}
