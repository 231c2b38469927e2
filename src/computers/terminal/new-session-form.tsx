import { useId, useState } from 'react'
import type { TerminalCli } from '@/core/api/computers/terminal-wire'
import { useTranslate } from '@/core/i18n'
import { NEW_SESSION_CLIS, SESSION_TITLE_MAX } from '@/core/rules/computers/terminal-names'
import { Button } from '@/ui/button'
import { FieldGroup } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { Checkbox } from '@/ui/forms/toggle'
import { IconBranch } from '@/ui/icons'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { Marked } from './marks'
import type { TerminalPanel } from './panel'
import { cliName } from './sessions'

export function NewSessionForm({ panel }: { panel: TerminalPanel }) {
  const t = useTranslate()
  const group = useId()
  const isRepo = panel.useStore(({ git }) => git?.isRepo)
  const [cli, setCli] = useState<TerminalCli>(NEW_SESSION_CLIS[0])
  const [title, setTitle] = useState('')
  const [worktree, setWorktree] = useState(false)
  const close = () => panel.set({ formOpen: false })
  useEscapeToClose(close)

  return (
    <form className="kv-card kv-tty-form" onSubmit={submitting(() => panel.createCliSession(cli, title, worktree))}>
      <FieldGroup label={t('terminal.newTitle')}>
        <div>
          {NEW_SESSION_CLIS.map((each) => (
            <label key={each} className="kv-card kv-option">
              <input type="radio" name={group} checked={each === cli} onChange={() => setCli(each)} />
              {cliName(each)}
            </label>
          ))}
        </div>
      </FieldGroup>
      <Input
        inputSize="sm"
        aria-label={t('terminal.sessionName')}
        placeholder={t('terminal.sessionNameHint')}
        maxLength={SESSION_TITLE_MAX}
        value={title}
        onChange={({ target }) => setTitle(target.value)}
      />
      {isRepo && (
        <Checkbox
          checked={worktree}
          onCheckedChange={setWorktree}
          label={<Marked icon={IconBranch}>{t('terminal.worktree')}</Marked>}
        />
      )}
      <div className="kv-actions">
        <Button type="submit" variant="primary" size="small" busy={panel.host.busy}>
          {t('terminal.start')}
        </Button>
        <Button size="small" onClick={close}>
          {t('terminal.cancel')}
        </Button>
      </div>
    </form>
  )
}
