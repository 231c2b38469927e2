import { type ReactNode, useState } from 'react'
import type { Person } from '@/core/api/company/participants'
import { extendedApi } from '@/core/api/extended'
import type { ProjectMember, ProjectRole } from '@/core/api/work/projects'
import { type Translate, useTranslate } from '@/core/i18n'
import { openEmployee } from '@/core/navigation/openers'
import { canEditProject, projectMemberCandidates } from '@/core/rules/work/projects'
import { useUsableAgentFilter } from '@/core/stores/usable-agents'
import { PersonAvatar } from '@/ui/avatars/person-avatar'
import { Badge, IdentityBadge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { FieldError } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { IconPlus, IconUsers } from '@/ui/icons'
import { ignoreLatePresses } from '@/ui/layers/stray-presses'
import { optionsOf, useActivePeople } from '../people'
import { type ProjectProps, useProjectAction, useProjectView } from './project-parts'

const MOST_TILES = 7

const roleOptions = (t: Translate, mayLead: boolean) =>
  (mayLead ? (['member', 'lead'] as const) : (['member'] as const)).map((value) => ({
    value,
    label: t(`proj.memberRole.${value}`),
  }))

/** Only an employee has a page to open. */
function Member({ person, size }: { person: Person; size: number }) {
  const content = (
    <>
      <PersonAvatar person={person} size={size} />
      <span className="kv-row-main">
        <b className="kv-row-title kv-cut">{person.name}</b>
        <span className="kv-row-meta kv-cut">{person.role}</span>
      </span>
      <IdentityBadge person={person} />
    </>
  )
  if (person.kind !== 'agent') return <div className="kv-row">{content}</div>
  return (
    <button type="button" className="kv-row" onClick={() => openEmployee(person.id)}>
      {content}
    </button>
  )
}

function MembersFrame({ count, children }: { count: number; children: ReactNode }) {
  const t = useTranslate()
  return (
    <Card>
      <CardHead icon={<IconUsers />} title={t('proj.members', { n: count })} />
      {children}
      {count === 0 && <p className="kv-none mt-2">{t('proj.membersEmptyTable')}</p>}
    </Card>
  )
}

export const ProjectMemberTiles = ({ members }: { members: ProjectMember[] }) => (
  <MembersFrame count={members.length}>
    <div className="kv-project-faces">
      {members.slice(0, MOST_TILES).map(({ person }) => (
        <Member key={person.id} person={person} size={52} />
      ))}
    </div>
  </MembersFrame>
)

export function ProjectMembersCard(props: ProjectProps) {
  const t = useTranslate()
  const { members, memberSource } = props.data
  const canEdit = canEditProject(useProjectView(props.data))
  return (
    <MembersFrame count={members.length}>
      {canEdit && <ProjectMemberAdd {...props} />}
      {memberSource !== 'table' && members.length > 0 && <p className="kv-hint my-2">{t('proj.membersDerivedHint')}</p>}
      <ul ref={ignoreLatePresses} className="kv-project-roster">
        {members.map(({ person, projectRole: role, sources }) => (
          <li key={person.id}>
            <Member person={person} size={36} />
            {role && canEdit && <ProjectMemberRow {...props} person={person} role={role} />}
            {role && !canEdit && <Badge tone={role === 'lead' ? 'blue' : 'gray'}>{t(`proj.memberRole.${role}`)}</Badge>}
            {!role &&
              sources.map((source) => (
                <Badge key={source} tone="gray">
                  {t(source === 'conversation' ? 'proj.memberSource.conversation' : 'proj.memberSource.assignee')}
                </Badge>
              ))}
          </li>
        ))}
      </ul>
    </MembersFrame>
  )
}

function ProjectMemberAdd({ data, onChanged }: ProjectProps) {
  const t = useTranslate()
  const { busy, error, run } = useProjectAction()
  const [personId, setPersonId] = useState('')
  const [chosenRole, setRole] = useState<ProjectRole>('member')
  const listed = data.members.flatMap(({ person, projectRole }) => (projectRole ? person.id : []))
  const candidates = projectMemberCandidates(useActivePeople(), listed, useUsableAgentFilter())
  const mayLead = candidates.find(({ id }) => id === personId)?.kind !== 'agent'
  const role = mayLead ? chosenRole : 'member'
  const named = candidates.map(({ id, name, kind }) => ({
    id,
    name: kind === 'agent' ? `${name}（${t('proj.memberAgent')}）` : name,
  }))

  async function add() {
    await extendedApi.putProjectMember(data.project.id, personId, role)
    setPersonId('')
    onChanged()
  }
  return (
    <div className="kv-actions mb-2">
      <Select
        inputSize="sm"
        className="w-56"
        ariaLabel={t('proj.memberPick')}
        disabled={busy}
        value={personId}
        options={optionsOf(t('proj.memberPick'), named)}
        onValueChange={setPersonId}
      />
      <Select
        inputSize="sm"
        className="w-28"
        ariaLabel={t('proj.memberRoleLabel')}
        disabled={busy}
        value={role}
        options={roleOptions(t, mayLead)}
        onValueChange={setRole}
      />
      <Button variant="primary" icon={<IconPlus />} busy={busy} disabled={!personId} onClick={() => run(add)}>
        {t('proj.memberAdd')}
      </Button>
      {error && <FieldError>{error}</FieldError>}
    </div>
  )
}

function ProjectMemberRow({
  data: { project },
  person,
  role,
  onChanged,
}: ProjectProps & { person: Person; role: ProjectRole }) {
  const t = useTranslate()
  const { busy, error, run } = useProjectAction()
  const isPerson = person.kind !== 'agent'
  const options = roleOptions(t, isPerson || role === 'lead').map((option) => ({
    ...option,
    disabled: option.value === 'lead' && !isPerson,
  }))
  return (
    <>
      <Select
        inputSize="sm"
        className="w-28"
        ariaLabel={`${t('proj.memberRoleLabel')} · ${person.name}`}
        disabled={busy}
        value={role}
        options={options}
        onValueChange={(next) => run(() => extendedApi.putProjectMember(project.id, person.id, next).then(onChanged))}
      />
      <Button
        size="small"
        variant="ghost"
        disabled={busy}
        onClick={() => run(() => extendedApi.removeProjectMember(project.id, person.id).then(onChanged))}
      >
        {t('proj.memberRemove')}
      </Button>
      {error && <FieldError>{error}</FieldError>}
    </>
  )
}
