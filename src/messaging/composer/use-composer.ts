// What the desktop's and the phone's composer share: draft, mentions, uploads and sending.
import { type KeyboardEvent, useCallback, useEffect, useRef } from 'react'
import { useConversationAgents } from '@/core/chat/conversation-agents'
import { sendMessageOptimistic } from '@/core/chat/delivery'
import { draftKey, EMPTY_DRAFT } from '@/core/chat/drafts'
import { useBaseTranslate } from '@/core/i18n'
import { type AppState, useApp } from '@/core/stores/app'
import { useFeatureFlag } from '@/core/stores/features'
import { useParticipants } from '@/core/stores/participants'
import { emoticonByShortcode } from '@/core/text/emoticons'
import { isBlank } from '@/core/text/invisible'
import { attachFiles, uploadsOf, useDraftUploads } from './draft-uploads'
import type { RichTextInputHandle } from './field/rich-text-input'
import { SURFACE_TEXTS, type Surface } from './surfaces'
import { resolveMention, useMentions } from './use-mentions'

const draftOf = (app: AppState, key: string) => app.composerDrafts[key] ?? EMPTY_DRAFT

function hasContent(app: AppState, key: string): boolean {
  const { text, attachments } = draftOf(app, key)
  return attachments.length > 0 || !isBlank(text)
}

export type Composer = ReturnType<typeof useComposer>

/** For one draft: its owner is drawn anew for another conversation or thread. */
export function useComposer(surface: Surface, conversationId: string, threadRootId?: string | null) {
  const t = useBaseTranslate()
  const key = draftKey(conversationId, threadRootId)
  const field = useRef<RichTextInputHandle>(null)
  const mentions = useMentions(conversationId, field, surface === 'desktop')
  // Only what flips is selected, so that an ordinary key redraws nothing.
  const filled = useApp((app) => hasContent(app, key))
  const replyTo = useApp((app) => draftOf(app, key).replyingTo)
  const { running } = useDraftUploads(key)
  const { agents } = useConversationAgents(conversationId)
  const offersComputers = useFeatureFlag('kovra_computer_files') && agents.length > 0

  /** Once whatever held the focus, such as a menu, has let go of it. */
  const focusSoon = useCallback(() => void requestAnimationFrame(() => field.current?.focus()), [])

  useEffect(
    () =>
      useApp.subscribe((app, before) => {
        const [{ text, replyingTo }, old] = [draftOf(app, key), draftOf(before, key)]
        if (text !== old.text && text !== field.current?.getValue()) field.current?.setValue(text)
        if (replyingTo && replyingTo !== old.replyingTo) focusSoon()
      }),
    [key, focusSoon],
  )

  // A draft that was drawn before anybody was known shows ids in place of its chips.
  useEffect(
    () =>
      useParticipants.subscribe(({ loaded }, before) => {
        const text = field.current?.getValue()
        if (loaded && !before.loaded && text?.includes('@')) field.current?.setValue(text)
      }),
    [],
  )

  /** After a press on something around the field. On a phone that would raise the keyboard unasked. */
  const refocus = () => void (surface === 'desktop' && field.current?.focus())

  const cancelReply = () => useApp.getState().setReplyingTo(conversationId, null)

  /** Whether a message left. The button and Enter both end here. */
  function send(): boolean {
    const app = useApp.getState()
    if (!hasContent(app, key) || uploadsOf(key).running > 0) return false
    const { text, attachments } = draftOf(app, key)
    void sendMessageOptimistic(conversationId, text, attachments, threadRootId ?? replyTo)
    app.updateComposerDraft(key, () => EMPTY_DRAFT)
    field.current?.focus()
    return true
  }

  function composerKeyDown(event: KeyboardEvent, onEnter: () => void): void {
    if (mentions.suggestions.handleKey(event) || event.key !== 'Enter' || event.shiftKey) return
    event.preventDefault()
    // Held down since it chose this chat or a mention, it would send what is still being written.
    if (!event.repeat) onEnter()
  }

  /** An emoji, or an emoticon's shortcode. */
  function insertEmoji(picked: string): void {
    const emoticon = emoticonByShortcode(picked)
    if (emoticon) field.current?.insertSkype(emoticon.key)
    else field.current?.insertText(picked)
  }

  function attach(files: readonly File[]): void {
    void attachFiles(key, files, offersComputers)
    refocus()
  }

  const fieldProps = {
    ...mentions.suggestions.fieldAria,
    ref: field,
    'aria-label': t(SURFACE_TEXTS[surface].field),
    initialValue: draftOf(useApp.getState(), key).text,
    resolveMention,
    onBlur: mentions.suggestions.handleBlur,
    onChange(text: string, caret: number) {
      useApp.getState().setComposerDraft(key, text)
      mentions.detect(text, caret)
    },
  }

  return {
    surface,
    conversationId,
    key,
    field,
    fieldProps,
    mentions,
    replyTo,
    computerAgents: offersComputers ? agents : null,
    canSend: filled && running === 0,
    focusSoon,
    refocus,
    cancelReply,
    send,
    composerKeyDown,
    insertEmoji,
    attach,
  }
}
