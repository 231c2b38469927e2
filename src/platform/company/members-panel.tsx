import { useState } from 'react'
import type { GrantableRole } from '@/core/api/company/companies'
import type { OnboardingLink } from '@/core/api/platform/companies'
import { isEmailAddress } from '@/core/rules/account/email-address'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { ChoiceField, TextField } from '@/ui/console/fields'
import { Pill } from '@/ui/console/pill'
import { submitting } from '@/ui/forms/submitting'
import { InfoNote } from '@/ui/info-note'
import { PlatformAdminApi } from '../api'
import { SubmitRow } from '../shared/form'
import { useAction } from '../shared/hooks'
import { formatDateTime, memberRoleLabel } from '../shared/labels'
import { OneTimeSecretDialog } from '../shared/one-time-secret'
import { lines, RecordTable } from '../shared/records'
import { useFields } from '../shared/use-fields'
import { ErrorBanner, SectionCard } from '../shared/widgets'
import type { CompanyTabProps } from './use-company'

const ROLES: GrantableRole[] = ['member', 'admin']

export function MembersPanel({
  companyId,
  detail: { members = [], entitlement },
  panel,
  onAct,
  closePanel,
}: CompanyTabProps) {
  const [role, setRole] = useState<GrantableRole>('member')
  const limit = entitlement?.humanSeats ?? null
  const isFull = limit !== null && members.length >= limit
  const head = (
    <>
      <Pill tone={isFull ? 'amber' : 'gray'} dot={false}>
        已用 {members.length} / 上限 {limit ?? '不限'}
      </Pill>
      <Button size="small" onClick={() => onAct({ action: 'invite' })}>
        签发入职链接
      </Button>
    </>
  )
  return (
    <SectionCard title="成员" extra={head}>
      <RecordTable
        label="成员"
        rows={members}
        rowKey={(member) => member.userId}
        empty="还没有人加入：负责人接受邀请后会出现在这里。"
        columns={[
          {
            key: 'name',
            head: '成员',
            cell: (member) => lines(<b>{member.displayName}</b>, member.email),
          },
          { key: 'role', head: '角色', cell: (member) => memberRoleLabel(member.role) },
          { key: 'joined', head: '加入时间', cell: (member) => formatDateTime(member.joinedAt) },
        ]}
      />
      {panel === 'invite' && (
        <OnboardingLinkDrawer companyId={companyId} isFull={isFull} role={role} onRole={setRole} onClose={closePanel} />
      )}
    </SectionCard>
  )
}

interface OnboardingLinkProps {
  companyId: string
  isFull: boolean
  /** Outlives the drawer, for the next person. */
  role: GrantableRole
  onRole(role: GrantableRole): void
  onClose(): void
}

function OnboardingLinkDrawer({ companyId, isFull, role, onRole, onClose }: OnboardingLinkProps) {
  const [link, setLink] = useState<OnboardingLink | null>(null)
  const { fields, field } = useFields(
    () => ({ email: '' }),
    () => setLink(null),
  )
  const { busy, error, run } = useAction()

  /** A link lets in with the role that it was issued for. */
  function changeRole(next: GrantableRole) {
    if (next === role) return
    setLink(null)
    onRole(next)
  }

  const issue = () =>
    run('issue', async () => {
      setLink(null)
      setLink(await PlatformAdminApi.loginLink({ email: fields.email.trim().toLowerCase(), companyId, role }))
    })

  return (
    <ConsoleDrawer title="签发入职链接" busy={!!busy} onClose={onClose}>
      <form className="kv-console-form" onSubmit={submitting(issue)}>
        <p className="kv-hint">
          对方点开链接即完成登录并加入本企业，无需再接受邀请。链接只在这一刻显示一次，默认 30
          分钟内有效，过期重新签发即可。对方登录后刷新本页，他会出现在上面的成员表里；若可邀请成员数已用满，对方能登录但进不了企业，需先调整合同权益再重新签发。
        </p>
        {isFull && <InfoNote tone="alarm">合同的可邀请成员数已用满，新成员入职前请先调整合同权益。</InfoNote>}
        <ErrorBanner error={error} />
        <fieldset disabled={!!busy} className="kv-console-fields">
          <TextField label="邮箱" type="email" required placeholder="name@company.example" {...field('email')} />
          <ChoiceField
            label="角色"
            choices={ROLES.map((value) => [value, memberRoleLabel(value)])}
            value={role}
            onChange={changeRole}
          />
        </fieldset>
        <SubmitRow variant={link ? 'plain' : 'primary'} busy={!!busy} disabled={!isEmailAddress(fields.email.trim())}>
          {busy ? '签发中…' : '签发入职链接'}
        </SubmitRow>
        {link && (
          <OneTimeSecretDialog
            title={`${link.email} 的入职链接`}
            value={link.url}
            expiresInSeconds={link.expiresInSeconds}
            hint={` 链接 ${link.expiresInMinutes} 分钟内有效，请通过可信渠道交给本人。`}
            onDone={onClose}
          />
        )}
      </form>
    </ConsoleDrawer>
  )
}
