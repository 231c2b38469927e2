// What a finger needs that a keyboard has by itself.
import { useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { clamp } from '@/core/rules/values'
import { Button, IconButton } from '@/ui/button'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { IconKeyboard } from '@/ui/icons'
import { TERMINAL_KEYS } from './input'
import { startingFontSize, TERMINAL_FONT_MAX, TERMINAL_FONT_MIN, type TerminalSurface } from './surface'

export function ViewButtons({ surface, hidden }: { surface: TerminalSurface; hidden: boolean }) {
  const t = useTranslate()
  const [fontSize, setFontSize] = useState(startingFontSize(true))
  function zoom(step: number) {
    const next = clamp(fontSize + step, TERMINAL_FONT_MIN, TERMINAL_FONT_MAX)
    setFontSize(next)
    surface.setFontSize(next)
  }
  const buttons = [
    ['A-', t('terminal.zoomOut'), () => zoom(-1)],
    ['A+', t('terminal.zoomIn'), () => zoom(1)],
    ['↑', t('terminal.pageUp'), () => surface.page(-1)],
    ['↓', t('terminal.pageDown'), () => surface.page(1)],
    ['⤓', t('terminal.toBottom'), () => surface.scrollToBottom()],
  ] as const
  return (
    <div className="kv-tty-view" hidden={hidden}>
      {buttons.map(([sign, label, action]) => (
        <IconButton key={label} label={label} onClick={action}>
          {sign}
        </IconButton>
      ))}
    </div>
  )
}

export function KeyRow({
  caption,
  keys,
  onType,
}: {
  caption?: string
  keys: Record<string, string>
  onType(text: string): void
}) {
  return (
    <div className="kv-tty-keys">
      {caption && <b className="kv-text-amber">{caption}</b>}
      {Object.entries(keys).map(([label, text]) => (
        // A press must not take the focus, or the on-screen keyboard would close.
        <Button key={label} onMouseDown={(event) => event.preventDefault()} onClick={() => onType(text)}>
          {label}
        </Button>
      ))}
    </div>
  )
}

/** A whole line at once, which an input method can compose in peace. Hidden, it keeps what was typed. */
export function LineInput({ hidden, onType }: { hidden: boolean; onType(text: string): void }) {
  const t = useTranslate()
  const [line, setLine] = useState('')
  const [keysShown, setKeysShown] = useState(false)
  function submit() {
    onType(`${line}\r`)
    setLine('')
  }
  if (hidden) return null
  return (
    <>
      {keysShown && <KeyRow keys={TERMINAL_KEYS} onType={onType} />}
      <form className="kv-tty-line" onSubmit={submitting(submit)}>
        <IconButton
          label={t('terminal.keys')}
          title={t('terminal.keysHint')}
          aria-expanded={keysShown}
          onClick={() => setKeysShown(!keysShown)}
        >
          <IconKeyboard />
        </IconButton>
        <Input
          aria-label={t('terminal.line')}
          placeholder={t('terminal.lineHint')}
          enterKeyHint="send"
          autoCapitalize="none"
          autoComplete="off"
          autoCorrect="off"
          value={line}
          onChange={({ target }) => setLine(target.value)}
        />
        <Button type="submit" variant="primary" onMouseDown={(event) => event.preventDefault()}>
          {t('terminal.send')}
        </Button>
      </form>
    </>
  )
}
