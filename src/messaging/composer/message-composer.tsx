import { type ClipboardEvent, memo, useEffect, useState } from 'react'
import { draftKey } from '@/core/chat/drafts'
import { IS_COARSE_POINTER } from '@/core/device/screen'
import { splitLines } from '@/core/format/excerpts'
import { useBaseTranslate } from '@/core/i18n'
import { useApp } from '@/core/stores/app'
import { isBlank, stripInvisible } from '@/core/text/invisible'
import { Button } from '@/ui/button'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { onDemand } from '@/ui/layers/on-demand'
import { preloadPopover } from '@/ui/layers/popover'
import { ComposerTools } from './composer-tools'
import { DraftExtras } from './draft-extras'
import { RichTextInput } from './field/rich-text-input'
import { useFileDrop } from './file-sources'
import { MentionList } from './mention-list'
import { type SlashCommand, SlashList, useSlashCommands } from './slash-commands'
import { ConversationTyping } from './typing-indicator'
import { useComposer } from './use-composer'
import { useTypingEmitter } from './use-typing-emitter'

const EmojiPicker = onDemand(async () => (await import('./emoji-picker')).EmojiPicker)
const PollComposer = onDemand(async () => (await import('./poll-composer')).PollComposer)

function preloadEmojiPicker() {
  EmojiPicker.preload()
  preloadPopover()
}

interface MessageComposerProps {
  conversationId: string
  /** Makes it a thread's composer: whatever it sends quotes this message. */
  threadRootId?: string | null
  placeholder?: string
}

/** The desktop's composer, with the line that says who is typing. */
export const MessageComposer = memo(function MessageComposer(props: MessageComposerProps) {
  return <DraftComposer key={draftKey(props.conversationId, props.threadRootId)} {...props} />
})

function DraftComposer({ conversationId, threadRootId, placeholder }: MessageComposerProps) {
  const t = useBaseTranslate()
  const composer = useComposer('desktop', conversationId, threadRootId)
  const { key, field, fieldProps, mentions, focusSoon } = composer
  const [focused, setFocused] = useState(false)
  const [pollOpen, setPollOpen] = useState(false)
  const [picker, setPicker] = useState<{ anchor: Element; keepFocus: boolean } | null>(null)
  const drop = useFileDrop(composer.attach)
  const signalTyping = useTypingEmitter(conversationId)

  const poll: SlashCommand = {
    id: 'poll',
    label: t('chat.slashPoll'),
    hint: t('chat.slashPollHint'),
    keywords: ['poll', 'vote', '投票', 'p'],
    run(typed) {
      field.current?.setValue(field.current.getValue().slice(typed).trimStart())
      setPollOpen(true)
    },
  }
  const slash = useSlashCommands(threadRootId ? [] : [poll])

  // On a touch screen the keyboard would cover the chat or thread that was opened to be read.
  useEffect(() => void (IS_COARSE_POINTER || focusSoon()), [focusSoon])
  const onlyReply = useApp((app) => Boolean(composer.replyTo) && isBlank(app.composerDrafts[key]?.text ?? ''))
  useEscapeToClose(composer.cancelReply, focused && onlyReply && !picker)

  function send() {
    const text = field.current?.getValue() ?? ''
    if (!threadRootId && stripInvisible(text).trim() === `/${poll.id}`) poll.run(text.length)
    else composer.send()
  }

  function closePoll() {
    setPollOpen(false)
    focusSoon()
  }

  function pickEmoji(picked: string) {
    composer.insertEmoji(picked)
    setPicker(null)
  }

  function pasteFiles(event: ClipboardEvent) {
    const files = [...event.clipboardData.files]
    // Spreadsheets add a picture of the cells to their text, and file managers the name to a file.
    const lines = splitLines(event.clipboardData.getData('text/plain')).filter((line) => line.trim())
    const isOnlyNames = lines.every((line) => files.some(({ name }) => line.trimEnd().endsWith(name)))
    if (!files.length || !isOnlyNames) return
    event.preventDefault()
    composer.attach(files)
  }

  return (
    <div className="kv-composer-area">
      {!threadRootId && <ConversationTyping conversationId={conversationId} />}
      {pollOpen && <PollComposer conversationId={conversationId} onClose={closePoll} />}
      <div className="kv-composer" data-dragging={drop.dragging || undefined} {...drop.handlers}>
        <MentionList
          composer={composer}
          title={mentions.query ? t('chat.mentionTitleQuery', { query: mentions.query }) : t('chat.mentionTitle')}
        />
        <SlashList {...slash} />
        <DraftExtras composer={composer} />
        <RichTextInput
          {...fieldProps}
          {...(slash.suggestions.open && slash.suggestions.fieldAria)}
          placeholder={placeholder ?? t('chat.composerPlaceholder')}
          maxHeight={200}
          onChange={(text, caret, edited) => {
            fieldProps.onChange(text, caret)
            slash.detect(text, caret)
            if (edited && !threadRootId) signalTyping(text)
          }}
          onKeyDown={(event) => slash.suggestions.handleKey(event) || composer.composerKeyDown(event, send)}
          onPaste={pasteFiles}
          onFocus={() => setFocused(true)}
          onBlur={(event) => {
            setFocused(false)
            fieldProps.onBlur(event)
            slash.suggestions.handleBlur(event)
          }}
        />
        <ComposerTools
          composer={composer}
          emojiOpen={picker !== null}
          // Opened by a key, which counts no clicks, the picker takes the focus.
          onEmoji={({ currentTarget, detail }) =>
            setPicker(picker ? null : { anchor: currentTarget, keepFocus: detail > 0 })
          }
          onEmojiLikely={preloadEmojiPicker}
        >
          <Button variant="primary" disabled={!composer.canSend} onClick={send}>
            {t('chat.send')}
            <span className="kv-key" aria-hidden>
              ↵
            </span>
          </Button>
        </ComposerTools>
      </div>
      {picker && <EmojiPicker {...picker} onPick={pickEmoji} onClose={() => setPicker(null)} />}
    </div>
  )
}
