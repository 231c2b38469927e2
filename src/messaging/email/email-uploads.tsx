import { useState } from 'react'
import { errorMessage } from '@/core/errors'
import { formatBytesShort } from '@/core/format/bytes'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { newClientRequestId } from '@/core/request-key'
import { dotted } from '@/core/rules/lists'
import { mimeOf, uploadFile } from '@/core/transport/uploads'
import { IconButton, Spinner } from '@/ui/button'
import { IconClose, IconPaperclip, IconWarning } from '@/ui/icons'
import type { EmailAttachmentUpload } from './email-draft'

export function useEmailUploads() {
  const [uploads, setUploads] = useState<EmailAttachmentUpload[]>([])

  async function upload(file: File) {
    const localId = newClientRequestId()
    const line = { localId, filename: file.name, mimeType: mimeOf(file), sizeBytes: file.size, key: '' }
    const settle = (outcome: Partial<EmailAttachmentUpload>) =>
      setUploads((lines) => lines.map((each) => (each.localId === localId ? { ...each, ...outcome } : each)))
    setUploads((lines) => [...lines, { ...line, state: 'uploading' }])
    try {
      const { key } = await uploadFile(file)
      // A file without a key can't go with the mail, and must not look as if it would.
      settle(key ? { state: 'done', key } : { state: 'error' })
    } catch (error) {
      settle({ state: 'error', error: errorMessage(error) })
    }
  }

  return {
    uploads,
    add: (files: File[]) => void files.map(upload),
    remove: (localId: string) => setUploads((lines) => lines.filter((line) => line.localId !== localId)),
  }
}

const MARKS = { uploading: <Spinner />, done: <IconPaperclip />, error: <IconWarning /> }

export function EmailUploadList({ uploads, remove }: ReturnType<typeof useEmailUploads>) {
  const t = useTranslate()
  const base = useBaseTranslate()
  if (!uploads.length) return null

  function describe({ mimeType, sizeBytes, state, error }: EmailAttachmentUpload) {
    const notes = { uploading: base('email.uploading'), done: '', error: error || base('email.uploadFailed') }
    return dotted(mimeType, formatBytesShort(sizeBytes), notes[state])
  }

  return (
    <ul className="kv-mail-files" aria-live="polite">
      {uploads.map((line) => (
        <li key={line.localId} data-state={line.state}>
          <span className={line.state === 'error' ? 'kv-tile kv-tone-red' : 'kv-tile kv-tone-gray'}>
            {MARKS[line.state]}
          </span>
          <span className="kv-row-main">
            <span className="kv-row-title kv-cut">{line.filename}</span>
            <span className="kv-row-meta">{describe(line)}</span>
          </span>
          <IconButton label={t('email.compose.remove', { name: line.filename })} onClick={() => remove(line.localId)}>
            <IconClose />
          </IconButton>
        </li>
      ))}
    </ul>
  )
}
