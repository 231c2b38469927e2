import { useState } from 'react'
import { api } from '@/core/api'
import { extendedApi } from '@/core/api/extended'
import { IS_DESKTOP_SHELL } from '@/core/device/surface'
import { useBaseTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { reloadMe } from '@/core/session/me'
import { useSession } from '@/core/session/session'
import { workspaceErrorText } from '@/core/stores/company-role'
import { http } from '@/core/transport/http'
import { Button } from '@/ui/button'
import { EntryCard, EntryPage, PrimaryActionButton } from '@/ui/entry-page'
import { submitting } from '@/ui/forms/submitting'
import { IconBriefcase, IconPlus } from '@/ui/icons'
import { useRequest } from '@/ui/use-request'
import { PrivacySection } from '../me/privacy-section'
import { signOut } from '../sign-out'
import { WorkspaceNameField } from '../workspace/name-field'

export function NoWorkspaceScreen() {
  const t = useBaseTranslate()
  const policy = useResource('client-policy', extendedApi.clientPolicy)
  const provisioned = policy.data?.platformProvisioning === true
  const signOutButton = (
    <Button variant="ghost" onClick={signOut}>
      {t('kovra.workspace.signOut')}
    </Button>
  )
  return (
    <EntryPage>
      {provisioned ? (
        <EntryCard mark={<IconBriefcase />} title={t('kovra.workspace.noneTitle')}>
          <p>{t('kovra.workspace.noneBody')}</p>
          <OperatorLink />
          {signOutButton}
        </EntryCard>
      ) : (
        <EntryCard mark={<IconPlus />} title={t('workspace.emptyTitle')}>
          <p>{t('workspace.emptyHelp')}</p>
          {!policy.loading && <CreateWorkspaceForm />}
          {signOutButton}
        </EntryCard>
      )}
      {provisioned && <PrivacySection />}
    </EntryPage>
  )
}

function OperatorLink() {
  const t = useBaseTranslate()
  const operator = useResource(IS_DESKTOP_SHELL ? null : 'operator', () => http<object>('/admin/me'))
  return (
    operator.data && (
      <a className="kv-btn kv-btn-wide" href="/admin">
        {t('kovra.workspace.adminConsole')}
      </a>
    )
  )
}

function CreateWorkspaceForm() {
  const t = useBaseTranslate()
  const [name, setName] = useState('')
  const { busy, error, run } = useRequest((failure) => workspaceErrorText(failure, t))

  const create = () =>
    run(async () => {
      const company = await api.createCompany(name.trim())
      // The company exists now: offering the form again would make a second one.
      await reloadMe(company.id).catch(() => useSession.getState().addCompany(company))
    })

  return (
    <form className="kv-field" onSubmit={submitting(create)}>
      <WorkspaceNameField name={name} error={error} onChange={setName} />
      <PrimaryActionButton type="submit" disabled={!name.trim()} busy={busy}>
        {t('workspace.emptyCreate')}
      </PrimaryActionButton>
    </form>
  )
}
