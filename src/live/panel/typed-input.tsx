import { useEffect, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { validateTypedText } from '@/core/rules/live/call-wire'
import { Button } from '@/ui/button'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { IconSend } from '@/ui/icons'
import type { LiveCallController } from '../call/controller'
import type { LiveCallSnapshot } from '../session/snapshot'
import { useRecent } from '../use-recent'

const SENT_NOTICE_MS = 3000

interface TypedInputProps {
  name: string
  typed: LiveCallSnapshot['typed']
  line: Pick<LiveCallController, 'sendText' | 'typing'>
}

export function LiveTypedInput({ name, typed, line }: TypedInputProps) {
  const t = useTranslate()
  const [text, setText] = useState(line.typing.text)
  const [offline, setOffline] = useState(false)
  const [earlierAck] = useState(typed.lastAckAt)
  const isConfirmed = useRecent(typed.lastAckAt === earlierAck ? null : typed.lastAckAt, SENT_NOTICE_MS) !== null
  const isValid = validateTypedText(text) !== null
  const isTooLong = !isValid && text.trim() !== ''

  useEffect(() => {
    line.typing.text = text
  }, [line, text])

  function send() {
    if (!isValid) return
    const isSent = line.sendText(text)
    setOffline(!isSent)
    if (isSent) setText('')
  }

  function status(): [tone: string, text: string] {
    if (isTooLong) return ['red', t('live.typedTooLong')]
    if (offline) return ['red', t('live.typedOffline')]
    if (typed.pending > 0) return ['', t('live.typedSending')]
    return ['green', isConfirmed ? t('live.typedSent', { name }) : '']
  }
  const [tone, words] = status()

  return (
    <form className="kv-call-typing" onSubmit={submitting(send)}>
      <Input
        autoFocus
        value={text}
        invalid={isTooLong}
        enterKeyHint="send"
        aria-label={t('live.typeLong')}
        placeholder={t('live.typePlaceholder')}
        onChange={({ target }) => {
          setText(target.value)
          setOffline(false)
        }}
      />
      <Button type="submit" variant="primary" icon={<IconSend />} disabled={!isValid}>
        {t('live.send')}
      </Button>
      <p role="status" data-tone={tone}>
        {words}
      </p>
    </form>
  )
}
