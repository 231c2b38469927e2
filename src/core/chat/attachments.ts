import type { Attachment } from '../api/chat/uploads'
import { errorMessage } from '../errors'
import type { Translate } from '../i18n'
import { isRecord, oneOf } from '../rules/values'
import { safeHref } from '../text/safe-href'

const MAX_MESSAGE_ATTACHMENTS = 10

const ATTACHMENT_KINDS = ['img', 'pdf', 'file', 'fig'] as const

export function toAttachmentList(value?: Attachment | readonly Attachment[] | null): Attachment[] {
  return value ? [value].flat() : []
}

export function messageAttachments(message: { attachment?: Attachment | null; attachments?: Attachment[] | null }) {
  return message.attachments?.length ? message.attachments : toAttachmentList(message.attachment)
}

/** Without whatever else an upload's answer carried, such as its signed address for writing. */
export function sendableAttachment({ name, kind, url, key, mime, size, downloadUrl, meta }: Attachment): Attachment {
  return { name, kind, url, key, mime, size, downloadUrl, meta }
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined)

function parseDraftAttachment(value: unknown): Attachment | null {
  if (!isRecord(value)) return null
  const { url, name, size } = value
  const kind = oneOf(ATTACHMENT_KINDS, value.kind, null)
  if (typeof url !== 'string' || typeof name !== 'string' || !kind) return null
  return {
    url,
    name,
    kind,
    size: typeof size === 'number' ? size : undefined,
    mime: textOf(value.mime),
    key: textOf(value.key),
    downloadUrl: textOf(value.downloadUrl),
    meta: textOf(value.meta),
  }
}

/** The valid attachments of a stored list, or of a single stored one. */
export const parseStoredAttachments = (value: unknown): Attachment[] =>
  [value].flat().flatMap((each) => parseDraftAttachment(each) ?? [])

export const withOptional = <Item>(list: readonly Item[], item?: Item | null): Item[] =>
  item ? [...list, item] : [...list]

export function takeWithinLimit<Item>(files: readonly Item[], used: number) {
  const room = Math.max(0, MAX_MESSAGE_ATTACHMENTS - used)
  return { take: files.slice(0, room), left: files.slice(room) }
}

export function planAttachmentQueue<Item>(queued: readonly Item[], current: Item | null, incoming: readonly Item[]) {
  const { take, left } = takeWithinLimit([...withOptional(queued, current), ...incoming], 0)
  return { queued: take.slice(0, -1), last: take.at(-1) ?? null, left }
}

interface UploadFailure {
  name: string
  error: string
}

/** Uploads side by side; one failure costs only its own file. */
export async function uploadAll<Source extends { name: string }, Result>(job: {
  files: readonly Source[]
  upload: (file: Source) => Promise<Result>
}): Promise<{ uploaded: Result[]; failed: UploadFailure[] }> {
  const outcomes = await Promise.all(
    job.files.map(async (file) => {
      try {
        return { uploaded: [await job.upload(file)], failed: [] }
      } catch (error) {
        return { uploaded: [], failed: [{ name: file.name, error: errorMessage(error) }] }
      }
    }),
  )
  return { uploaded: outcomes.flatMap((each) => each.uploaded), failed: outcomes.flatMap((each) => each.failed) }
}

export function uploadProblemsText(
  failed: readonly UploadFailure[],
  t: Translate,
  tooMany: readonly { name: string }[] = [],
): string | null {
  const lines = failed.map(({ name, error }) => t('chat.multi.uploadFailed', { name, error }))
  const names = tooMany.map((file) => file.name).join('、')
  if (tooMany.length) lines.push(t('chat.multi.tooMany', { max: MAX_MESSAGE_ATTACHMENTS, names }))
  return lines.join('；').replace(/[.。]；/g, '；') || null
}

/** `undefined` also for an address that no link may point at. */
export const fileDownloadUrl = (file: { downloadUrl?: string | null; url?: string | null }) =>
  safeHref(file.downloadUrl || file.url)
