import { useRef } from 'react'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { useSession } from '@/core/session/session'
import { Button, IconButton } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { IconClose, IconMail, IconPaperclip } from '@/ui/icons'
import { useInitialFocus } from '@/ui/layers/focus'
import { Layer } from '@/ui/layers/layer'
import { askConfirmation } from '@/ui/layers/prompts'
import { useFileChooser, useFileDrop } from '../composer/file-sources'
import { NewEmailHead, ReplyHead } from './email-head'
import { EmailUploadList } from './email-uploads'
import { useEmailForm } from './use-email-form'
import '@/ui/layers/drawer.css'
import './email-panel.css'

const TEXTS = {
  new: { title: 'email.composerNewEmail', body: 'email.writeMessagePh', send: 'email.send' },
  reply: { title: 'email.composerReplyByEmail', body: 'email.writeReplyPh', send: 'email.sendReply' },
} as const

export function EmailPanel({ replyToMessageId, onClose }: { replyToMessageId: string | null; onClose(): void }) {
  const t = useTranslate()
  const base = useBaseTranslate()
  const texts = TEXTS[replyToMessageId ? 'reply' : 'new']
  const sender = useSession((session) => session.user?.email)
  const panel = useRef<HTMLDivElement>(null)
  const form = useEmailForm(replyToMessageId, onClose)
  const chooser = useFileChooser(form.files.add)
  const drop = useFileDrop(form.files.add)
  useInitialFocus(panel)

  async function close() {
    const question = {
      message: t('email.compose.discardConfirm'),
      confirmLabel: t('email.compose.discard'),
      destructive: true,
    }
    const closes = !form.isWritten || form.sending || (await askConfirmation(question))
    if (closes) onClose()
    return closes
  }

  return (
    <Layer modal onClose={close}>
      <div className="kv-modal-overlay kv-mail-overlay" data-kept>
        <button type="button" tabIndex={-1} aria-label={base('email.closeComposerBackdropAria')} onClick={close} />
        <div
          ref={panel}
          role="dialog"
          aria-modal
          aria-label={base(texts.title)}
          className="kv-popover kv-modal-panel kv-drawer kv-mail"
          {...drop.handlers}
        >
          <Slot name="LiveMiniBar" props={{ conversationId: null, onComeBack: close }} />
          <div className="kv-modal-head">
            <h2>
              <IconMail />
              {base(texts.title)}
            </h2>
            <IconButton label={base('email.closeComposerAria')} onClick={close}>
              <IconClose />
            </IconButton>
          </div>
          <div className="kv-modal-body">
            {replyToMessageId ? <ReplyHead form={form} messageId={replyToMessageId} /> : <NewEmailHead form={form} />}
            <textarea
              data-autofocus
              aria-label={base(texts.body)}
              placeholder={base(texts.body)}
              value={form.body}
              onChange={(event) => form.change({ body: event.target.value })}
            />
            <EmailUploadList {...form.files} />
          </div>
          {form.error && <FieldError>{form.error}</FieldError>}
          <div className="kv-modal-foot">
            <Button
              variant="ghost"
              icon={<IconPaperclip />}
              title={base('email.attachFile')}
              disabled={form.sending}
              onClick={chooser.choose}
            >
              {t('email.compose.attach')}
            </Button>
            {chooser.input}
            <span className="kv-cut">
              {base('email.fromLabel')} {sender || base('email.noAuthEmail')}
            </span>
            <Button disabled={form.sending} onClick={close}>
              {base('common.cancel')}
            </Button>
            <Button variant="primary" busy={form.sending} onClick={form.send}>
              {base(form.sending ? 'email.sending' : texts.send)}
            </Button>
          </div>
          {drop.dragging && (
            <p className="kv-mail-drop">
              <IconPaperclip />
              {base('email.dropToAttach')}
            </p>
          )}
        </div>
      </div>
    </Layer>
  )
}
