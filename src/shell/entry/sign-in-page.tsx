import { useState } from 'react'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { Card } from '@/ui/card'
import { EntryPage } from '@/ui/entry-page'
import { FieldError } from '@/ui/forms/form-field'
import { IconArrowLeft } from '@/ui/icons'
import { readHashError } from './address'
import { EmailCodeSignIn } from './email-code-sign-in'

export function AddressError() {
  const [error] = useState(readHashError)
  return (
    error && (
      <div className="mt-3">
        <FieldError>{error}</FieldError>
      </div>
    )
  )
}

export function SignInPage() {
  const t = useBaseTranslate()
  return (
    <EntryPage logoSize={48}>
      <h1>{t('auth.welcome')}</h1>
      <p>{t('common.titlebarTagline')}</p>
      <Card>
        <EmailCodeSignIn />
        <AddressError />
      </Card>
      <p className="kv-hint">{t('kovra.auth.provisionedNote')}</p>
    </EntryPage>
  )
}

/** The sign-in page as the console of a dedicated computer borrows it. */
export function BorrowedSignInPage({ backToConsole }: { backToConsole(): void }) {
  const t = useTranslate()
  return (
    <>
      <SignInPage />
      <Button className="kv-entry-back" variant="ghost" size="small" icon={<IconArrowLeft />} onClick={backToConsole}>
        {t('host.backToConsole')}
      </Button>
    </>
  )
}
