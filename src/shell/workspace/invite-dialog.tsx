import { useState } from 'react'
import type { GrantableRole } from '@/core/api/company/companies'
import { useBaseTranslate } from '@/core/i18n'
import { isEmailAddress } from '@/core/rules/account/email-address'
import { GRANTABLE_ROLES, outranks } from '@/core/rules/company/roles'
import { useSession } from '@/core/session/session'
import type { Slots } from '@/core/slots'
import { Button } from '@/ui/button'
import { FieldError, FieldGroup, FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { Toggle } from '@/ui/forms/toggle'
import { InfoNote } from '@/ui/info-note'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { Segments } from '@/ui/segments'
import { useRequest } from '@/ui/use-request'
import { InvitationLists } from './invitation-lists'
import { InviteResultCard } from './invite-result-card'
import { useInvitations } from './use-invitations'
import './dialogs.css'

const NOTE_MAX_LENGTH = 120
const ROLE_KEYS = { member: 'invite.roleMember', admin: 'invite.roleAdmin' } as const

type Mode = 'link' | 'email'

export function InviteDialog({ companyId, companyName, actorRole, onClose }: Slots['InviteDialog']) {
  const t = useBaseTranslate()
  const serverMails = useSession((session) => session.serverCapabilities?.invitationEmail === true)
  const [mode, setMode] = useState<Mode>('link')
  const [email, setEmail] = useState('')
  const [wantsMail, setWantsMail] = useState(true)
  const [role, setRole] = useState<GrantableRole>('member')
  const [note, setNote] = useState('')
  const { busy, error, run, setError } = useRequest()
  const sendEmail = serverMails && wantsMail
  const invitations = useInvitations(companyId, sendEmail)

  function startOver(next: Mode) {
    setMode(next)
    setError(null)
    invitations.forgetCreated()
  }

  function submitInvite() {
    startOver(mode)
    const address = email.trim()
    if (mode === 'email' && !isEmailAddress(address)) {
      return setError(t(address ? 'invite.invalidEmailErr' : 'invite.addEmailErr'))
    }
    const terms = { role, note: note.trim() || null }
    void run(async () => {
      await invitations.create(mode === 'link' ? { multiUse: true, ...terms } : { email: address, ...terms, sendEmail })
      // What was typed meanwhile is for the next invitation.
      setEmail((typed) => (typed === email ? '' : typed))
      setNote((typed) => (typed === note ? '' : typed))
    })
  }

  const modes = [
    { key: 'link', label: t('invite.tabLink') },
    { key: 'email', label: t('invite.tabEmail') },
  ] as const
  const roles = GRANTABLE_ROLES.filter((key) => key === 'member' || outranks(actorRole, key))
  const footer = (
    <>
      <span className="kv-row-meta mr-auto">{t('invite.expireFootnote')}</span>
      <Button className="flex-none" onClick={onClose}>
        {t('invite.doneBtn')}
      </Button>
    </>
  )

  return (
    <ModalDialog
      title={t('invite.title', { name: companyName })}
      subtitle={t('invite.intro')}
      width={560}
      className="kv-workspace-dialog"
      footer={footer}
      onClose={onClose}
    >
      <form className="kv-invite-form" noValidate onSubmit={submitting(submitInvite)}>
        <Segments label={t('workspace.inviteBtn')} choices={modes} value={mode} onChange={startOver} />
        {mode === 'link' ? (
          <InfoNote>{t('invite.linkHelp')}</InfoNote>
        ) : (
          <EmailField value={email} onChange={setEmail} />
        )}
        {mode === 'email' && serverMails && (
          <Toggle
            label={t('invite.sendEmailLabel')}
            description={t('invite.sendEmailDetail')}
            checked={wantsMail}
            onCheckedChange={setWantsMail}
          />
        )}
        <div className="flex flex-wrap gap-3">
          <FieldGroup label={t('invite.fieldRole')}>
            <Segments
              label={t('invite.fieldRole')}
              choices={roles.map((key) => ({ key, label: t(ROLE_KEYS[key]) }))}
              value={role}
              onChange={setRole}
            />
          </FieldGroup>
          <FormField label={`${t('invite.fieldNote')} ${t('invite.optional')}`} className="grow basis-56">
            <Input
              maxLength={NOTE_MAX_LENGTH}
              placeholder={t('invite.notePh')}
              value={note}
              onChange={(event) => setNote(event.target.value)}
            />
          </FormField>
        </div>
        {error && <FieldError>{error}</FieldError>}
        {invitations.created && (
          <InviteResultCard
            key={invitations.created.id}
            invite={invitations.created}
            onDone={invitations.forgetCreated}
          />
        )}
        <Button type="submit" variant="primary" size="wide" busy={busy}>
          {t(busy ? 'invite.busyCreating' : mode === 'email' ? 'invite.createEmailBtn' : 'invite.createLinkBtn')}
        </Button>
      </form>
      <InvitationLists invitations={invitations} actorRole={actorRole} onReissueStart={() => setError(null)} />
    </ModalDialog>
  )
}

function EmailField({ value, onChange }: { value: string; onChange(email: string): void }) {
  const t = useBaseTranslate()
  return (
    <FormField label={t('invite.fieldEmail')} hint={t('invite.emailHelp')}>
      <Input
        autoFocus
        type="email"
        autoComplete="off"
        placeholder="name@example.com"
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </FormField>
  )
}
