import { useEffect, useId, useRef, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import {
  DISPLAY_NAME_MAX_GRAPHEMES,
  DISPLAY_NAME_MAX_UNITS,
  displayNameDraft,
  displayNameErrorKey,
  displayNameServerErrorKey,
  nameLooksLikeEmail,
} from '@/core/rules/account/display-name'
import { getUserId, useSession } from '@/core/session/session'
import { useParticipants } from '@/core/stores/participants'
import { errorCode } from '@/core/transport/api-error'
import { Button } from '@/ui/button'
import { joinClassNames } from '@/ui/class-names'
import { FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { IconPen } from '@/ui/icons'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { useRequest } from '@/ui/use-request'
import { Rows, SettingRow } from './settings'

export function DisplayNameEditor({ variant }: { variant: 'mobile' | 'desktop' }) {
  const t = useTranslate()
  const user = useSession((session) => session.user)
  // After "edited" the button takes back the focus that the field had.
  const [stage, setStage] = useState<'untouched' | 'editing' | 'edited'>('untouched')
  if (!user) return null

  if (stage === 'editing') {
    const form = <NameForm currentName={user.name} onDone={() => setStage('edited')} />
    return variant === 'mobile' ? <div className="kv-card p-4">{form}</div> : form
  }

  const hint = nameLooksLikeEmail(user.name, user.email) && t('user.nameHint')
  const editButton = (
    <Button size="small" icon={<IconPen />} autoFocus={stage === 'edited'} onClick={() => setStage('editing')}>
      {t('user.nameEdit')}
    </Button>
  )
  if (variant === 'mobile') {
    return (
      <Rows>
        <SettingRow label={user.name} hint={hint || t('user.nameLabel')}>
          {editButton}
        </SettingRow>
      </Rows>
    )
  }
  return (
    <div>
      <div className="flex flex-wrap items-center gap-x-3">
        <h3 className="kv-me-name">{user.name}</h3>
        {editButton}
      </div>
      {hint && <p className="kv-hint">{hint}</p>}
    </div>
  )
}

async function rename(name: string) {
  const profile = await extendedApi.renameMe(name)
  if (profile.id !== getUserId()) return
  useSession.getState().setUserName(profile.name)
  useParticipants.getState().applyName(profile.id, profile.name, profile.initial)
}

function NameForm({ currentName, onDone }: { currentName: string; onDone(): void }) {
  const t = useTranslate()
  const statusId = useId()
  const input = useRef<HTMLInputElement>(null)
  const [text, setText] = useState(currentName)
  const max = DISPLAY_NAME_MAX_GRAPHEMES
  const describe = (failure: unknown) => t(displayNameServerErrorKey(errorCode(failure)), { max })
  const { busy: saving, error: refusal, run, setError } = useRequest(describe)
  const { name, canSave, problem, used } = displayNameDraft(text, currentName)
  const problemKey = displayNameErrorKey(problem)
  const error = problemKey ? t(problemKey, { max }) : refusal

  useEffect(() => input.current?.select(), [])
  useEscapeToClose(() => saving || onDone())

  const save = () => run(() => rename(name).then(onDone))

  return (
    <form className="kv-field max-w-140" onSubmit={submitting(save)}>
      <FormField label={t('user.nameLabel')}>
        <Input
          ref={input}
          autoFocus
          autoComplete="name"
          maxLength={DISPLAY_NAME_MAX_UNITS}
          placeholder={t('user.namePlaceholder')}
          aria-describedby={statusId}
          invalid={problem !== null}
          readOnly={saving}
          value={text}
          onChange={(event) => {
            setText(event.target.value)
            setError(null)
          }}
        />
      </FormField>
      <div className="kv-hint flex justify-between gap-3">
        <p id={statusId} role="status" className={joinClassNames(error && 'kv-text-red')}>
          {error ?? t('user.nameHint')}
        </p>
        <span className={joinClassNames('tabular-nums', used > max && 'kv-text-red')}>
          {t('user.nameCount', { used, max })}
        </span>
      </div>
      <div className="kv-actions mt-1">
        <Button type="submit" variant="primary" disabled={!canSave} busy={saving}>
          {t(saving ? 'user.nameSaving' : 'user.nameSave')}
        </Button>
        <Button disabled={saving} onClick={onDone}>
          {t('user.nameCancel')}
        </Button>
      </div>
    </form>
  )
}
