import { useState } from 'react'
import { errorMessage } from '@/core/errors'
import { COMPUTER_NAME_MAX } from '@/core/rules/computers/pairing'
import { Button } from '../button'
import { submitting } from '../forms/submitting'
import { ModalDialog } from '../layers/modal-dialog'
import { useRequest } from '../use-request'
import { ConsoleDrawer } from './console-drawer'
import { useConsoleText } from './console-text'
import { TextField } from './fields'

interface ComputerRenameDialogProps {
  computer: { id: string; name?: string | null }
  /** In the operators' console it is a drawer. */
  platform?: boolean
  onSave(id: string, name: string): Promise<unknown>
  onChanged(): void
  onClose(): void
}

export function ComputerRenameDialog({ computer, platform, onSave, onChanged, onClose }: ComputerRenameDialogProps) {
  const t = useConsoleText(platform)
  const title = t('rt.rename.title')
  const [name, setName] = useState(computer.name ?? '')
  const { busy, held, error, run } = useRequest((failure) => errorMessage(failure) || t('rt.rename.failed'))

  const submit = () =>
    run(async () => {
      await onSave(computer.id, name.trim())
      onChanged()
    }, onClose)

  const form = (
    <form className="grid gap-3" onSubmit={submitting(submit)}>
      <p>{t('rt.rename.hint')}</p>
      <TextField
        label={t('rt.rename.name')}
        hint={t('rt.rename.id', { id: computer.id })}
        error={error}
        required
        autoFocus
        maxLength={COMPUTER_NAME_MAX}
        value={name}
        onChange={setName}
      />
      <div className="kv-actions justify-end">
        <Button disabled={platform ? busy : held} onClick={onClose}>
          {t('rt.rename.cancel')}
        </Button>
        <Button type="submit" variant="primary" busy={busy} disabled={!name.trim()}>
          {t(busy ? 'rt.rename.saving' : 'rt.rename.save')}
        </Button>
      </div>
    </form>
  )

  return platform ? (
    <ConsoleDrawer title={title} sub={computer.name || computer.id} busy={busy} onClose={onClose}>
      {form}
    </ConsoleDrawer>
  ) : (
    <ModalDialog title={title} held={held} onClose={onClose}>
      {form}
    </ModalDialog>
  )
}
