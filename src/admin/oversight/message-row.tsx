import { useState } from 'react'
import type { Attachment } from '@/core/api/chat/uploads'
import type { OversightMessage, OversightPerson } from '@/core/api/company/oversight'
import { fileDownloadUrl, messageAttachments } from '@/core/chat/attachments'
import { systemRowPreview } from '@/core/chat/preview'
import { formatMoment } from '@/core/format/time'
import { useBaseTranslate, useLocaleCode, useTranslate } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import { parseJsonRecord, trimmedOrNull } from '@/core/rules/values'
import { mentionIdsToNames } from '@/core/text/mentions'
import { safeHref } from '@/core/text/safe-href'
import { AvatarFace } from '@/ui/avatars/avatar-face'
import { Badge, IdentityBadge } from '@/ui/badge'
import { FileLink } from '@/ui/file-link'
import { ImageViewer } from '@/ui/image-viewer/image-viewer'
import { MarkdownBody } from '@/ui/markdown/markdown-body'
import { fallbackPerson } from './conversations'

interface OversightMessageRowProps {
  message: OversightMessage
  personById: Map<string, OversightPerson>
}

export function OversightMessageRow({ message, personById }: OversightMessageRowProps) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const { kind, body, createdAt, authorId, authorName, quoted, email, tool } = message
  const moment = formatMoment(createdAt, locale)

  if (kind === 'system') {
    // Most system rows are JSON, which the chat draws as cards and membership lines.
    const text =
      systemRowPreview(body, (id) => personById.get(id)?.name, createdAt) ??
      trimmedOrNull(parseJsonRecord(body)?.text) ??
      body
    return <p className="kv-system">{dotted(text, moment)}</p>
  }

  const author = personById.get(authorId) ?? fallbackPerson(message)
  return (
    <article className="kv-msg">
      <AvatarFace p={author} size={32} aria-hidden />
      <div className="kv-msg-main">
        <header className="kv-msg-head">
          <b className="kv-cut">{authorName || author.name}</b>
          <IdentityBadge person={author} />
          <time>{moment}</time>
        </header>
        {quoted && (
          <p className="kv-quote kv-cut">
            {t('adm.chat.quoted', {
              author: quoted.authorName,
              body: mentionIdsToNames(quoted.body, Object.fromEntries(personById)),
            })}
          </p>
        )}
        {email && <Email {...email} />}
        {tool?.name && <Badge tone="gray">{t('adm.chat.tool', { name: tool.name })}</Badge>}
        {body.trim() && (
          <div className="kv-bubble">
            <MarkdownBody body={body} />
          </div>
        )}
        {messageAttachments(message).map((file) => (
          <Attached key={file.url + file.name} file={file} />
        ))}
      </div>
    </article>
  )
}

function Email({ subject, from, attachments }: NonNullable<OversightMessage['email']>) {
  const t = useTranslate()
  const base = useBaseTranslate()
  return (
    <div className="kv-note">
      <b>{t('adm.chat.email', { subject: subject || base('email.noSubject') })}</b>
      {from}
      {attachments.length > 0 && (
        <div className="kv-actions">
          {attachments.map(({ id, filename, url }) => {
            const href = safeHref(url)
            return href ? (
              <a key={id} className="kv-btn kv-btn-small" href={href} target="_blank" rel="noopener noreferrer">
                {filename}
              </a>
            ) : (
              <Badge key={id} tone="gray">
                {filename}
              </Badge>
            )
          })}
        </div>
      )}
    </div>
  )
}

function Attached({ file }: { file: Attachment }) {
  const t = useTranslate()
  const [viewing, setViewing] = useState(false)
  const src = file.kind === 'img' && safeHref(file.url)
  if (!src) {
    return (
      <FileLink file={file} className="kv-btn kv-btn-small max-w-full">
        <span className="kv-cut">{t('adm.chat.attachment', { name: file.name })}</span>
      </FileLink>
    )
  }
  return (
    <>
      <button type="button" className="kv-oversight-picture" onClick={() => setViewing(true)}>
        <img src={src} alt={file.name} loading="lazy" />
      </button>
      {viewing && (
        <ImageViewer
          src={src}
          name={file.name}
          downloadSrc={safeHref(fileDownloadUrl(file))}
          onClose={() => setViewing(false)}
        />
      )}
    </>
  )
}
