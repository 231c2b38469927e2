import type { CompanyMembership, CompanyRole } from '@/core/api/account/account'
import type { GrantableRole, Member } from '@/core/api/company/companies'
import { useBaseTranslate } from '@/core/i18n'
import { initialOf } from '@/core/rules/account/display-name'
import { effectiveRole, GRANTABLE_ROLES, outranks, roleLabel } from '@/core/rules/company/roles'
import { useUserId } from '@/core/session/session'
import { PersonAvatar } from '@/ui/avatars/person-avatar'
import { Button, Spinner } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { IconUserPlus } from '@/ui/icons'
import { askConfirmation } from '@/ui/layers/prompts'
import { LoadFailed } from '@/ui/states'
import { useRequest } from '@/ui/use-request'
import { useMembers } from './use-members'

export function MembersSection({ company, onInvite }: { company: CompanyMembership; onInvite(): void }) {
  const t = useBaseTranslate()
  const { members, error, reload, setRole, remove } = useMembers(company.id)
  return (
    <section className="kv-workspace-section">
      <div className="flex items-center justify-between gap-3">
        <div>
          <h3 className="kv-card-title">{t('workspace.membersTitle')}</h3>
          <p className="kv-row-meta">{t('workspace.membersHelp')}</p>
        </div>
        <Button variant="primary" icon={<IconUserPlus />} onClick={onInvite}>
          {t('workspace.inviteBtn')}
        </Button>
      </div>
      {error && (members ? <FieldError>{error}</FieldError> : <LoadFailed error={error} onRetry={reload} />)}
      {!members && !error && (
        <p role="status" className="kv-workspace-quiet">
          <Spinner />
          {t('workspace.loadingMembers')}
        </p>
      )}
      <ul className="kv-workspace-rows">
        {members?.map((member) => (
          <MemberRow
            key={member.id}
            member={member}
            actorRole={company.role}
            onRole={(role) => setRole(member.id, role)}
            onRemove={() => remove(member.id)}
          />
        ))}
      </ul>
    </section>
  )
}

interface MemberRowProps {
  member: Member
  actorRole: CompanyRole
  onRole(role: GrantableRole): Promise<void>
  onRemove(): Promise<void>
}

function MemberRow({ member, actorRole, onRole, onRemove }: MemberRowProps) {
  const t = useBaseTranslate()
  const isMe = useUserId() === member.id
  const { busy, run } = useRequest()
  const { id, name, email, role, avatarUrl } = member

  async function confirmRemoval() {
    const message = t('workspace.removeConfirm', { name })
    if (await askConfirmation({ message, confirmLabel: t('workspace.removeBtn'), destructive: true }))
      void run(onRemove)
  }

  return (
    <li className="kv-workspace-member">
      <PersonAvatar
        person={{ id, kind: 'human', name, initial: initialOf(name), avatarBg: '', avatarUrl }}
        size={32}
        showStatus={false}
      />
      <span className="kv-row-main">
        <span className="flex items-baseline gap-1">
          <b className="kv-row-title kv-cut">{name}</b>
          {isMe && <span className="kv-row-meta flex-none">{t('workspace.you')}</span>}
        </span>
        <span className="kv-row-meta kv-cut">{email}</span>
      </span>
      {actorRole === 'owner' && role !== 'owner' ? (
        <Select
          inputSize="sm"
          className="kv-member-role"
          ariaLabel={`${t('invite.fieldRole')}: ${name}`}
          options={GRANTABLE_ROLES.map((value) => ({ value, label: roleLabel(t, value) }))}
          value={role}
          disabled={busy}
          onValueChange={(chosen) => chosen !== role && run(() => onRole(chosen))}
        />
      ) : (
        <span className="kv-secondary">{roleLabel(t, effectiveRole(role))}</span>
      )}
      {!isMe && outranks(actorRole, role) && (
        <Button
          variant="ghost-danger"
          size="small"
          aria-label={`${t('workspace.removeBtn')}: ${name}`}
          busy={busy}
          onClick={confirmRemoval}
        >
          {t('workspace.removeBtn')}
        </Button>
      )}
    </li>
  )
}
