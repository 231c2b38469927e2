import type { Attachment, AttachmentKind } from '@/core/api/chat/uploads'
import type { App } from '../app'
import type { Body } from '../http/body'
import { invalid } from '../http/refusal'
import type { Call } from '../http/route'
import type { FileRecord } from './records'

const MAX_ATTACHMENTS = 10
const PICTURE = /^image\/(png|jpeg|gif|webp|avif|bmp)$/

export const mediaType = (text = '') => text.split(';')[0]?.trim().toLowerCase() || 'application/octet-stream'

export const isShownInline = (mime: string) =>
  PICTURE.test(mime) || mime === 'application/pdf' || /^(audio|video)\/[a-z0-9-]+$/.test(mime)

function kindOf({ name, mime }: FileRecord): AttachmentKind {
  if (PICTURE.test(mime)) return 'img'
  if (mime === 'application/pdf') return 'pdf'
  return name.toLowerCase().endsWith('.fig') ? 'fig' : 'file'
}

export function toAttachment({ vault }: App, file: FileRecord): Required<Omit<Attachment, 'meta'>> {
  const url = vault.address(file.id)
  const { id: key, name, mime, size } = file
  return { key, name, mime, size, kind: kindOf(file), url, downloadUrl: `${url}&download=1` }
}

/** One's own uploads, and what was posted where one may read. */
export function visibleFile({ db, company, user }: Call, key: string | null): FileRecord | undefined {
  const file = db.files.get(key)
  if (!file?.stored || file.companyId !== company.id) return undefined
  if (file.ownerId === user.id) return file
  const posted = db.conversations
    .by('company', company.id)
    .filter(({ members }) => members.includes(user.id))
    .some(({ id }) => db.messages.by('conversation', id).some((message) => message.fileKeys?.includes(file.id)))
  return posted ? file : undefined
}

/** Only the keys are taken: an address or a name from a request never reaches other people. */
export function readFileKeys(call: Call, attachments: Body[]): string[] {
  const keys = [...new Set(attachments.map((attachment) => attachment.text('key')))]
  if (keys.length > MAX_ATTACHMENTS) throw invalid(`At most ${MAX_ATTACHMENTS} attachments`)
  if (!keys.every((key) => visibleFile(call, key))) throw invalid('Unknown attachment')
  return keys
}
