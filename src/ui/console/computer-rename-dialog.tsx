import { type FormEvent, useState } from 'react'
import { errorMessage } from '@/core/errors'
import { COMPUTER_NAME_MAX } from '@/core/rules/computers/pairing'
import { Button } from '../button'
import { FormField } from '../forms/form-field'
import { Input } from '../forms/input'
import { ModalDialog } from '../layers/modal-dialog'
import { useAction } from '../use-action'
import { ConsoleDrawer } from './console-drawer'

const TITLE = '重命名电脑'

interface ComputerRenameDialogProps {
  computer: { id: string; name?: string | null }
  /** In the operators' console it is a drawer. */
  platform?: boolean
  onSave(id: string, name: string): Promise<unknown>
  onChanged(): void
  onClose(): void
}

export function ComputerRenameDialog({ computer, platform, onSave, onChanged, onClose }: ComputerRenameDialogProps) {
  const [name, setName] = useState(computer.name ?? '')
  const { busy, error, run } = useAction((failure) => errorMessage(failure) || '保存失败，请重试。')

  function submit(event: FormEvent) {
    event.preventDefault()
    void run(async () => {
      await onSave(computer.id, name.trim())
      onChanged()
      onClose()
    })
  }

  const form = (
    <form className="grid gap-3" onSubmit={submit}>
      <p>给电脑起一个容易辨认的名称，例如「客服 Mac 2」。设备编号、员工绑定和连接保持不变。</p>
      <FormField label="电脑名称" hint={`设备编号：${computer.id}`} error={error}>
        <Input
          required
          autoFocus
          maxLength={COMPUTER_NAME_MAX}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
      </FormField>
      <div className="kv-actions justify-end">
        <Button disabled={busy} onClick={onClose}>
          取消
        </Button>
        <Button type="submit" variant="primary" busy={busy} disabled={!name.trim()}>
          {busy ? '保存中…' : '保存名称'}
        </Button>
      </div>
    </form>
  )

  return platform ? (
    <ConsoleDrawer title={TITLE} sub={computer.name || computer.id} busy={busy} onClose={onClose}>
      {form}
    </ConsoleDrawer>
  ) : (
    <ModalDialog title={TITLE} held={busy} onClose={onClose}>
      {form}
    </ModalDialog>
  )
}
