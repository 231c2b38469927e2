import { IS_COARSE_POINTER } from '@/core/device/screen'
import { errorMessage } from '@/core/errors'
import { useTranslate } from '@/core/i18n'
import { Button, IconButton } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { TextArea } from '@/ui/forms/input'
import { IconClose } from '@/ui/icons'
import { isImeComposing } from '@/ui/keyboard'
import { Popover, usePopover } from '@/ui/layers/popover'
import { useFlash } from '@/ui/use-flash'
import { useRequest } from '@/ui/use-request'
import { handOffToEmployee, type ThreadHandoff } from './thread-handoff'
import './ai-workspace.css'

const HANDOFF_DONE_FLASH_MS = 3500

interface ThreadHandoffControlProps extends ThreadHandoff {
  name?: string
  /** Kept by the window, so that it outlives a visit to another tab. */
  note: string
  onNoteChange(note: string): void
  onCloseWindow(): void
}

/** The header's button that returns the current thread to the employee, with its panel. */
export function ThreadHandoffControl({
  name,
  note,
  onNoteChange,
  onCloseWindow,
  ...target
}: ThreadHandoffControlProps) {
  const t = useTranslate()
  const panel = usePopover()
  const { busy, error, run, setError } = useRequest(
    (failure) => errorMessage(failure) || t('aiWorkspace.handOff.failed'),
  )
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

  const short = name || t('aiWorkspace.handOff.employee')
  const [offer, done] = IS_COARSE_POINTER
    ? [t('aiWorkspace.handOff.offerShort'), t('aiWorkspace.handOff.doneShort')]
    : [t('aiWorkspace.handOff.offer', { name: short }), t('aiWorkspace.handOff.done', { name: short })]
  const who = name || t('aiWorkspace.handOff.digitalEmployee')
  return (
    <>
      <Button
        size="small"
        title={t('aiWorkspace.handOff.hint')}
        {...panel.trigger}
        onClickCapture={() => setError(null)}
      >
        {isDone ? done : offer}
      </Button>
      {/* A press on the workspace's frame is never heard here. */}
      {panel.anchor && <div className="kv-thread-veil" />}
      {panel.anchor && (
        <Popover
          anchor={panel.anchor}
          placement="bottom-end"
          label={t('aiWorkspace.handOff.title')}
          onClose={() => busy || panel.close()}
        >
          <div className="kv-thread-handoff">
            <header>
              <h2>{t('aiWorkspace.handOff.heading', { name: who })}</h2>
              <IconButton label={t('aiWorkspace.handOff.close')} disabled={busy} onClick={panel.close}>
                <IconClose />
              </IconButton>
            </header>
            <p>{t('aiWorkspace.handOff.body', { name: who })}</p>
            <small>
              {target.threadId
                ? t('aiWorkspace.handOff.thread', { id: target.threadId })
                : t('aiWorkspace.handOff.newestThread')}
            </small>
            <TextArea
              data-autofocus
              data-kept
              rows={3}
              aria-label={t('aiWorkspace.handOff.note')}
              placeholder={t('aiWorkspace.handOff.noteHint')}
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
                {t(busy ? 'aiWorkspace.handOff.busy' : 'aiWorkspace.handOff.stay')}
              </Button>
              <Button size="small" variant="primary" busy={busy} onClick={() => handOff(true)}>
                {t(busy ? 'aiWorkspace.handOff.busy' : 'aiWorkspace.handOff.leave')}
              </Button>
            </footer>
          </div>
        </Popover>
      )}
    </>
  )
}
