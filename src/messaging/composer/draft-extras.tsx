import { EMPTY_DRAFT } from '@/core/chat/drafts'
import { useReferenceNames } from '@/core/chat/reference-names'
import { beginningOf } from '@/core/format/excerpts'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { useApp } from '@/core/stores/app'
import { useConversation } from '@/core/stores/conversations'
import { selectStoredMessages, useMessages } from '@/core/stores/messages'
import { useParticipants } from '@/core/stores/participants'
import { IconButton, Spinner } from '@/ui/button'
import { EmoticonText } from '@/ui/emoji/animated-emoji'
import { FieldError } from '@/ui/forms/form-field'
import { IconClose, IconMail, IconReply } from '@/ui/icons'
import { usePassing } from '@/ui/use-passing'
import { AttachmentStrip } from './attachment-strip'
import { dismissOffer, dismissProblem, setAttachments, useDraftUploads } from './draft-uploads'
import { SURFACE_TEXTS } from './surfaces'
import type { Composer } from './use-composer'

const QUOTE_LENGTH = 140

/** All that goes with a draft besides its text. */
export function DraftExtras({ composer }: { composer: Composer }) {
  const { key, conversationId, computerAgents, refocus } = composer
  const t = useBaseTranslate()
  const product = useTranslate()
  const texts = SURFACE_TEXTS[composer.surface]
  const isMail = useConversation(conversationId)?.kind === 'email'
  const attachments = useApp((app) => (app.composerDrafts[key] ?? EMPTY_DRAFT).attachments)
  const { running, problem, offer } = useDraftUploads(key)
  usePassing(problem, problem?.forMs ?? 0, () => dismissProblem(key))

  function remove(index: number) {
    setAttachments(key, attachments.toSpliced(index, 1))
    refocus()
  }

  return (
    <>
      {offer && computerAgents && (
        <Slot
          name="ComputerDropBanner"
          props={{
            ...offer,
            draftKey: key,
            conversationId,
            agents: computerAgents,
            onSettled: (candidates) => dismissOffer(key, candidates),
          }}
        />
      )}
      <AttachmentStrip files={attachments} removeLabel={t(texts.removeAttachment)} onRemove={remove} />
      {running > 0 && (
        <p role="status" className="kv-draft-note">
          <Spinner />
          {t(texts.uploading)}
        </p>
      )}
      {problem && <FieldError>{problem.text}</FieldError>}
      {isMail && (
        <p className="kv-draft-note">
          <IconMail size={14} />
          {product('chat.staysInside')}
        </p>
      )}
      {composer.replyTo && <ReplyStrip composer={composer} />}
    </>
  )
}

function ReplyStrip({ composer: { conversationId, replyTo, surface, refocus, cancelReply } }: { composer: Composer }) {
  const t = useBaseTranslate()
  const texts = SURFACE_TEXTS[surface]
  const byId = useParticipants((participants) => participants.byId)
  const target = useMessages((state) =>
    selectStoredMessages(state, conversationId).findLast(({ id }) => id === replyTo),
  )
  const name = target ? (byId[target.authorId]?.name ?? target.authorId) : '…'
  const text = useReferenceNames(target?.body ?? '')

  function cancel() {
    cancelReply()
    refocus()
  }

  return (
    <div className="kv-reply">
      <IconReply />
      <b className="kv-cut">{t(texts.replyingTo, { name })}</b>
      <span className="kv-cut">
        {target ? <EmoticonText body={beginningOf(text, QUOTE_LENGTH)} /> : t(texts.replyLoading)}
      </span>
      <IconButton label={t(texts.cancelReply)} title={t(texts.cancelReplyHint)} onClick={cancel}>
        <IconClose />
      </IconButton>
    </div>
  )
}
