import { type RefObject, useState } from 'react'
import { membersExcept } from '@/core/chat/participant'
import { keepIfSame } from '@/core/collections'
import { translateBase } from '@/core/i18n'
import { lookUp } from '@/core/rules/values'
import { getUserId } from '@/core/session/session'
import { findConversation } from '@/core/stores/conversations'
import { useParticipants } from '@/core/stores/participants'
import { useSuggestions } from '@/ui/suggestions/use-suggestions'
import type { MentionResolver } from './field/content'
import type { RichTextInputHandle } from './field/rich-text-input'
import {
  candidateId,
  detectMentionQuery,
  insertMention,
  type MentionQuery,
  mentionCandidates,
  needsBlank,
} from './mention-query'

export const resolveMention: MentionResolver = (id) => {
  const participant = lookUp(useParticipants.getState().byId, id)
  if (!participant) return undefined
  const { name, initial } = participant
  return {
    ...participant,
    name: id === getUserId() ? translateBase('chat.youInHeader') : name,
    initial: initial || name.toUpperCase(),
  }
}

export function useMentions(conversationId: string, field: RefObject<RichTextInputHandle | null>, chained: boolean) {
  const [mention, setMention] = useState<MentionQuery | null>(null)
  // Only while the list is open: a colleague's change of presence shouldn't redraw the composer.
  const byId = useParticipants((participants) => mention && participants.byId)
  const members = byId ? membersExcept(findConversation(conversationId)?.members ?? [], byId, getUserId()) : []
  const query = mention?.query ?? ''

  const suggestions = useSuggestions({
    items: mentionCandidates(members, query),
    query: `${mention?.start}@${query}`,
    onClose: () => setMention(null),
    onPick(candidate) {
      if (!mention || !field.current) return
      const edit = insertMention(field.current.getValue(), mention, candidateId(candidate))
      field.current.replaceRange(edit, edit.text)
    },
  })

  function detect(text: string, caret: number): void {
    const found = detectMentionQuery(text, caret, chained)
    const asked = found && !field.current?.hasChipAt(found.start) ? found : null
    setMention((held) => keepIfSame(held, asked))
  }

  /** What the "@" button does. */
  function begin(): void {
    const before = field.current?.getValue().slice(0, field.current.getCaretOffset()) ?? ''
    field.current?.insertText(needsBlank(before) ? ' @' : '@')
  }

  return { suggestions, query, detect, begin }
}
