import { useState } from 'react'
import { hapticLight } from '@/core/device/haptics'
import { useBaseTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { IconArrowUp } from '@/ui/icons'
import { onDemand } from '@/ui/layers/on-demand'
import { ComposerTools } from './composer-tools'
import { DraftExtras } from './draft-extras'
import { RichTextInput } from './field/rich-text-input'
import { MentionList } from './mention-list'
import { ConversationTyping } from './typing-indicator'
import { useComposer } from './use-composer'

const EmojiPanel = onDemand(async () => (await import('./emoji-picker')).EmojiPanel)

interface PhoneComposerProps {
  conversationId: string
  /** The field took the focus, so the keyboard is about to rise. */
  onFocus?: () => void
}

/** The phone's composer, with the line that says who is typing. */
export const PhoneComposer = (props: PhoneComposerProps) => <DraftComposer key={props.conversationId} {...props} />

function DraftComposer({ conversationId, onFocus }: PhoneComposerProps) {
  const t = useBaseTranslate()
  const composer = useComposer('phone', conversationId)
  const [emojiOpen, setEmojiOpen] = useState(false)
  const { query } = composer.mentions
  const asked = query && ` ${t('mobchat.mentionQuerySuffix', { query })}`

  function send() {
    if (composer.send()) void hapticLight()
  }

  return (
    <div className="kv-composer-area kv-composer-phone kb-aware">
      <ConversationTyping conversationId={conversationId} />
      <div className="kv-composer">
        <MentionList composer={composer} title={t('mobchat.mentionHeader') + asked} />
        <DraftExtras composer={composer} />
        <RichTextInput
          {...composer.fieldProps}
          placeholder={t('mobchat.typeAtToSummon')}
          maxHeight={120}
          enterKeyHint="send"
          autoCapitalize="sentences"
          autoCorrect="on"
          onKeyDown={(event) => composer.composerKeyDown(event, send)}
          onFocus={onFocus}
        />
        <ComposerTools
          composer={composer}
          emojiOpen={emojiOpen}
          onEmoji={() => setEmojiOpen(!emojiOpen)}
          onEmojiLikely={EmojiPanel.preload}
        >
          <Button variant="primary" aria-label={t('mobchat.sendAria')} disabled={!composer.canSend} onClick={send}>
            <IconArrowUp />
          </Button>
        </ComposerTools>
        {emojiOpen && <EmojiPanel onPick={composer.insertEmoji} onClose={() => setEmojiOpen(false)} />}
      </div>
    </div>
  )
}
