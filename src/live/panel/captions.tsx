import type { LiveCaption } from '@/core/api/live/call-wire'
import { useTranslate } from '@/core/i18n'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { takeLostFocusLater } from '@/ui/layers/focus'
import { MAX_VISIBLE_CAPTIONS } from '../call-panel-rules'
import { VoiceBars } from './agent-status'

interface CaptionsProps {
  name: string
  captions: LiveCaption[]
  userSpeaking: boolean
  /** None while the line is down. */
  onSendAgain?(ref: string): void
}

export function LiveCaptions({ name, captions, userSpeaking, onSendAgain }: CaptionsProps) {
  const t = useTranslate()
  const awaitsWords = userSpeaking && !captions.some(({ speaker, final }) => speaker === 'user' && !final)
  const lost = captions.filter(({ typed }) => typed === 'lost')
  // What wasn't sent stays in sight, and takes the room of older lines.
  const room = Math.max(1, MAX_VISIBLE_CAPTIONS - Number(awaitsWords) - lost.length)
  const newest = captions.filter((each) => !lost.includes(each)).slice(-room)
  const shown = captions.filter((each) => lost.includes(each) || newest.includes(each))
  return (
    <ol className="kv-call-captions" aria-label={t('live.captionsLabel')}>
      {shown.map(({ ref, speaker, text, final, revised, typed }) => (
        <li
          key={ref}
          data-speaker={speaker}
          data-unfinished={!final || undefined}
          data-lost={typed === 'lost' || undefined}
        >
          <small>
            <span className="kv-cut">{speaker === 'user' ? t('live.you') : name}</span>
            {revised && (
              <Badge tone="gray" compact>
                {t('live.revised')}
              </Badge>
            )}
            {typed && (
              <Badge tone="blue" compact>
                {t('live.type')}
              </Badge>
            )}
            {typed === 'lost' && (
              <span role="alert">
                <Badge tone="red" compact>
                  {t('live.typedLost')}
                </Badge>
              </span>
            )}
          </small>
          <p className="kv-bubble">
            <span>{final || text.endsWith('…') ? text : `${text}…`}</span>
          </p>
          {typed === 'lost' && (
            <Button
              size="small"
              disabled={!onSendAgain}
              onClick={({ currentTarget }) => {
                const panel = currentTarget.closest<HTMLElement>('.kv-call')
                onSendAgain?.(ref)
                takeLostFocusLater(() => panel)
              }}
            >
              {t('live.retry')}
            </Button>
          )}
        </li>
      ))}
      {awaitsWords && (
        <li data-speaker="user" data-unfinished>
          <small>{t('live.you')}</small>
          <p className="kv-bubble">
            <VoiceBars />
            {t('live.userSpeaking')}
          </p>
        </li>
      )}
    </ol>
  )
}
