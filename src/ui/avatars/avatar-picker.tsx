import { type ChangeEvent, type ComponentProps, useEffect, useRef, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import {
  AVATAR_ERROR_KEYS,
  AVATAR_LIBRARY_IDS,
  avatarLibraryIdOf,
  avatarLibraryUrl,
} from '@/core/rules/employees/avatars'
import { fieldsOf, lookUp } from '@/core/rules/values'
import { Button } from '../button'
import { cssVars } from '../css-vars'
import { FieldError } from '../forms/form-field'
import { IconCamera } from '../icons'
import { ModalDialog } from '../layers/modal-dialog'
import { useNamedRequest } from '../use-request'
import { prepareAvatarUpload } from './prepare-upload'
import './avatar-picker.css'

export type AvatarChoice = { kind: 'upload'; picture: Blob } | { kind: 'preset'; id: string } | { kind: 'letter' }

interface AvatarPickerProps {
  name: string
  initial: string
  background: string
  currentUrl: string | null
  /** Answers the new picture's address. The picker closes when it succeeds and explains when it fails. */
  onSave(choice: AvatarChoice): Promise<string | null>
  onClose(): void
}

export function AvatarPicker({ name, initial, background, currentUrl, onSave, onClose }: AvatarPickerProps) {
  const t = useTranslate()
  const fileInput = useRef<HTMLInputElement>(null)
  const [choice, setChoice] = useState<AvatarChoice | null>(null)
  const { busy, held, error, run, setError } = useNamedRequest((failure) =>
    t(lookUp(AVATAR_ERROR_KEYS, fieldsOf(failure).code) ?? 'avatar.errFailed'),
  )
  const saving = busy === 'saving'
  const uploadUrl = useObjectUrl(choice?.kind === 'upload' ? choice.picture : null)

  const preset = choice ? choice.kind === 'preset' && choice.id : avatarLibraryIdOf(currentUrl)
  const previewUrl = choice?.kind === 'preset' ? avatarLibraryUrl(choice.id) : choice ? uploadUrl : currentUrl

  function choose(next: AvatarChoice) {
    setChoice(next)
    setError(null)
  }

  async function read({ target }: ChangeEvent<HTMLInputElement>) {
    const file = target.files?.[0]
    if (file) await run('reading', async () => choose({ kind: 'upload', picture: await prepareAvatarUpload(file) }))
    // Otherwise choosing the same file again would be no change.
    target.value = ''
  }

  const save = () => choice && run('saving', () => onSave(choice), onClose)

  return (
    <ModalDialog
      title={t('avatar.pick')}
      width={860}
      className="kv-portraits"
      held={held}
      closeDisabled={held && saving}
      onClose={onClose}
    >
      <div className="kv-portraits-preview">
        <span className="kv-avatar" style={cssVars({ c: previewUrl ? undefined : background })} aria-hidden>
          {previewUrl ? <img src={previewUrl} alt="" /> : initial}
        </span>
        <b className="kv-cut">{name}</b>
        {error && <FieldError>{error}</FieldError>}
      </div>

      <div className="kv-portraits-choices kv-scroll">
        <fieldset disabled={busy !== null}>
          <Tile
            aria-label={t('avatar.uploadTile')}
            chosen={choice?.kind === 'upload'}
            onClick={() => fileInput.current?.click()}
          >
            <span className="kv-avatar">
              {busy === 'reading' ? '…' : uploadUrl ? <img src={uploadUrl} alt="" /> : <IconCamera />}
            </span>
            {t('avatar.uploadTile')}
          </Tile>
          <Tile chosen={choice?.kind === 'letter'} onClick={() => choose({ kind: 'letter' })}>
            <span className="kv-avatar" style={cssVars({ c: background })} aria-hidden>
              {initial}
            </span>
            {t('avatar.letterTile')}
          </Tile>
          <h3 className="kv-label-small">{t('avatar.library')}</h3>
          {AVATAR_LIBRARY_IDS.map((id) => (
            <Tile key={id} chosen={id === preset} onClick={() => choose({ kind: 'preset', id })}>
              <span className="kv-avatar">
                <img src={avatarLibraryUrl(id)} alt={id} loading="lazy" draggable={false} />
              </span>
            </Tile>
          ))}
          <p className="kv-hint">{t('avatar.hint')}</p>
        </fieldset>
        <input ref={fileInput} type="file" accept="image/*" hidden onChange={read} />
      </div>

      <Button variant="primary" size="wide" disabled={!choice || busy === 'reading'} busy={saving} onClick={save}>
        {t(saving ? 'avatar.saving' : 'avatar.save')}
      </Button>
    </ModalDialog>
  )
}

function Tile({ chosen, ...button }: ComponentProps<'button'> & { chosen: boolean }) {
  return <button type="button" className="kv-portrait" aria-pressed={chosen} {...button} />
}

function useObjectUrl(blob: Blob | null): string | null {
  const [url, setUrl] = useState<string | null>(null)
  useEffect(() => {
    const created = blob && URL.createObjectURL(blob)
    setUrl(created)
    if (created) return () => URL.revokeObjectURL(created)
  }, [blob])
  return url
}
