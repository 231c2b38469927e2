import { IS_COARSE_POINTER } from '@/core/device/screen'
import { errorMessage } from '@/core/errors'
import { Button, IconButton } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { TextArea } from '@/ui/forms/input'
import { IconClose } from '@/ui/icons'
import { isImeComposing } from '@/ui/keyboard'
import { Popover, usePopover } from '@/ui/layers/popover'
import { useAction } from '@/ui/use-action'
import { useFlash } from '@/ui/use-flash'
import { type HandoffTarget, handOffToEmployee } from './hand-off'
import './ai-workspace.css'

const HANDOFF_DONE_FLASH_MS = 3500

interface HandoffControlProps extends HandoffTarget {
  name?: string
  /** Kept by the window, so that it outlives a visit to another tab. */
  note: string
  onNoteChange(note: string): void
  onCloseWindow(): void
}

/** The header's button that returns the current thread to the employee, with its panel. */
export function HandoffControl({ name, note, onNoteChange, onCloseWindow, ...target }: HandoffControlProps) {
  const panel = usePopover()
  const { busy, error, run, setError } = useAction((failure) => errorMessage(failure) || '交接失败，请稍后重试')
  const [isDone, setDone] = useFlash<boolean>(HANDOFF_DONE_FLASH_MS)

  function handOff(closeAfter: boolean) {
    if (busy) return
    void run(async () => {
      await handOffToEmployee(target, note)
      onNoteChange('')
      panel.close()
      setDone(true)
      if (closeAfter) onCloseWindow()
    })
  }

  const [offer, done] = IS_COARSE_POINTER
    ? ['交接继续', '已交接 ✓']
    : [`交给 ${name || '员工'} 继续`, `已交给 ${name || '员工'} ✓`]
  const who = name || '数字员工'
  return (
    <>
      <Button
        size="small"
        title="解除人工接管并通知数字员工读取当前 AI 会话上下文继续推进"
        {...panel.trigger}
        onClickCapture={() => setError(null)}
      >
        {isDone ? done : offer}
      </Button>
      {panel.anchor && (
        <Popover
          anchor={panel.anchor}
          placement="bottom-end"
          label="交给数字员工继续"
          onClose={() => busy || panel.close()}
        >
          <div className="kv-handoff-panel" lang="zh-CN">
            <header>
              <h2>交给 {who} 继续推进</h2>
              <IconButton label="关闭" disabled={busy} onClick={panel.close}>
                <IconClose />
              </IconButton>
            </header>
            <p>将自动解除当前线程的人工接管锁，并在对话中唤醒 {who} 读取最新进展、验证并继续执行。</p>
            <small>{target.threadId ? `线程 ${target.threadId}` : '当前 AI 工作台（将自动读取最近活跃线程）'}</small>
            <TextArea
              data-autofocus
              data-kept
              rows={3}
              aria-label="补充说明"
              placeholder="补充说明（可选），例如：刚调好样式，请把剩下的单测补齐并跑通构建"
              readOnly={busy}
              value={note}
              onChange={(event) => onNoteChange(event.target.value)}
              onKeyDown={(event) => {
                if (event.key === 'Enter' && (event.metaKey || event.ctrlKey) && !isImeComposing(event)) handOff(false)
              }}
            />
            {error && <FieldError>{error}</FieldError>}
            <footer>
              <Button size="small" busy={busy} onClick={() => handOff(false)}>
                {busy ? '交接中…' : '交接并留在此页'}
              </Button>
              <Button size="small" variant="primary" busy={busy} onClick={() => handOff(true)}>
                {busy ? '交接中…' : '交接并返回聊天'}
              </Button>
            </footer>
          </div>
        </Popover>
      )}
    </>
  )
}
