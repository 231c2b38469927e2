import { type FormEvent, useId, useState } from 'react'
import type { TerminalCli } from '@/core/api/computers/terminal-wire'
import { NEW_SESSION_CLIS, SESSION_TITLE_MAX, TERMINAL_CLI_NAMES } from '@/core/rules/computers/terminal-names'
import { Button } from '@/ui/button'
import { FieldGroup } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { Checkbox } from '@/ui/forms/toggle'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { Marked } from './marks'
import type { TerminalPanel } from './panel'

export function NewSessionForm({ panel }: { panel: TerminalPanel }) {
  const group = useId()
  const isRepo = panel.useState(({ git }) => git?.isRepo)
  const [cli, setCli] = useState<TerminalCli>(NEW_SESSION_CLIS[0])
  const [title, setTitle] = useState('')
  const [worktree, setWorktree] = useState(false)
  const close = () => panel.set({ formOpen: false })
  useEscapeToClose(close)

  function submit(event: FormEvent) {
    event.preventDefault()
    void panel.createCliSession(cli, title, worktree)
  }

  return (
    <form className="kv-card kv-tty-form" onSubmit={submit}>
      <FieldGroup label="新建人工独立会话（数字员工不参与）">
        <div>
          {NEW_SESSION_CLIS.map((each) => (
            <label key={each} className="kv-card kv-option">
              <input type="radio" name={group} checked={each === cli} onChange={() => setCli(each)} />
              {TERMINAL_CLI_NAMES[each]}
            </label>
          ))}
        </div>
      </FieldGroup>
      <Input
        inputSize="sm"
        aria-label="会话名称"
        placeholder="会话名称（可选，如：排查登录）"
        maxLength={SESSION_TITLE_MAX}
        value={title}
        onChange={({ target }) => setTitle(target.value)}
      />
      {isRepo && (
        <Checkbox
          checked={worktree}
          onCheckedChange={setWorktree}
          label={<Marked>🌿 独立 Git Worktree 分支（并行修改互不冲突）</Marked>}
        />
      )}
      <div className="kv-actions">
        <Button type="submit" variant="primary" size="small">
          启动会话
        </Button>
        <Button size="small" onClick={close}>
          取消
        </Button>
      </div>
    </form>
  )
}
