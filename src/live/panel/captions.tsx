import type { LiveCaption } from '@/core/api/live/call-wire'
import { useTranslate } from '@/core/i18n'
import { Badge } from '@/ui/badge'
import { MAX_VISIBLE_CAPTIONS } from '../call-panel-rules'
import { VoiceBars } from './agent-status'

interface CaptionsProps {
  name: string
  captions: LiveCaption[]
  userSpeaking: boolean
}

export function LiveCaptions({ name, captions, userSpeaking }: CaptionsProps) {
  const t = useTranslate()
  const awaitsWords = userSpeaking && !captions.some(({ speaker, final }) => speaker === 'user' && !final)
  const shown = captions.slice(-(MAX_VISIBLE_CAPTIONS - Number(awaitsWords)))
  return (
    <ol className="kv-call-captions" aria-label={t('live.captionsLabel')}>
      {shown.map(({ ref, speaker, text, final, revised, typed }) => (
        <li key={ref} data-speaker={speaker} data-unfinished={!final || undefined}>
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
          </small>
          <p className="kv-bubble">
            <span>{final || text.endsWith('…') ? text : `${text}…`}</span>
          </p>
        </li>
      ))}
      {awaitsWords && (
        <li data-speaker="user" data-unfinished>
          <small>{t('live.you')}</small>
          <p className="kv-bubble" role="status" aria-label={t('live.userSpeaking')}>
            <VoiceBars />
            {t('live.userSpeaking')}
          </p>
        </li>
      )}
    </ol>
  )
}
