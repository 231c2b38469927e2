import { useEffect, useState } from 'react'
import { holdPage } from '@/core/device/unsaved'
import { translate, useBaseTranslate } from '@/core/i18n'
import { openConversation } from '@/core/navigation/openers'
import { rememberPlace } from '@/core/navigation/place'
import { rememberContext } from '@/core/session/session'
import { useConversations } from '@/core/stores/conversations'
import { useMessages } from '@/core/stores/messages'
import { useParticipants } from '@/core/stores/participants'
import { useStatusToast } from '@/core/stores/status-toast'
import { isBlank } from '@/core/text/invisible'
import { useRequest } from '@/ui/use-request'
import { commitRecipient, type EmailDraft, emailProblem, NO_RECIPIENTS, sendEmailDraft } from './email-draft'
import { useEmailUploads } from './email-uploads'

async function deliver(draft: EmailDraft): Promise<void> {
  const [isSameContext, isSamePlace] = [rememberContext(), rememberPlace()]
  const { conversationId } = await sendEmailDraft(draft)
  if (!isSameContext()) return
  await Promise.all([useConversations.getState().reload(), useMessages.getState().reloadConversation(conversationId)])
  if (isSamePlace()) openConversation(conversationId)
  else if (isSameContext()) useStatusToast.getState().show(translate('email.compose.sent'), 'neutral')
}

export type EmailForm = ReturnType<typeof useEmailForm>

export function useEmailForm(replyToMessageId: string | null, onSent: () => void) {
  const t = useBaseTranslate()
  const [fields, setFields] = useState({ to: NO_RECIPIENTS, cc: NO_RECIPIENTS, subject: '', body: '' })
  const { busy: sending, error, run, setError } = useRequest()
  const files = useEmailUploads()
  const change = (patch: Partial<typeof fields>) => setFields((held) => ({ ...held, ...patch }))

  async function send() {
    const { byId } = useParticipants.getState()
    const recipients = { to: commitRecipient(fields.to, byId), cc: commitRecipient(fields.cc, byId) }
    const draft = { ...fields, ...recipients, replyToMessageId, uploads: files.uploads }
    const problem = emailProblem(draft, t)
    change(recipients)
    setError(problem)
    if (!problem) await run(() => deliver(draft), onSent)
  }

  const { to, cc, subject, body } = fields
  const isWritten =
    !isBlank(subject + body + to.text + cc.text) || to.entries.length + cc.entries.length + files.uploads.length > 0
  useEffect(() => (isWritten ? holdPage(() => true) : undefined), [isWritten])

  return { ...fields, isWritten, change, files, sending, error, send }
}
