import type { Attachment } from '@/core/api/chat/uploads'
import { formatWholeKilobytes } from '@/core/format/bytes'
import { safeHref } from '@/core/text/safe-href'
import { IconButton } from '@/ui/button'
import { IconClose, IconPaperclip } from '@/ui/icons'
import { RowText } from '@/ui/row-text'
import { FramedPicture } from '../render/framed-picture'

interface AttachmentStripProps {
  files: readonly Attachment[]
  removeLabel: string
  onRemove(index: number): void
}

export function AttachmentStrip({ files, removeLabel, onRemove }: AttachmentStripProps) {
  if (!files.length) return null
  return (
    <ul className="kv-draft-files">
      {files.map((file, index) => (
        <li key={file.key ?? file.url}>
          <span className="kv-tile kv-tone-gray">
            {file.kind === 'img' ? <FramedPicture src={safeHref(file.url)} /> : <IconPaperclip />}
          </span>
          <RowText title={file.name} meta={file.size ? formatWholeKilobytes(file.size) : undefined} />
          <IconButton label={removeLabel} aria-description={file.name} onClick={() => onRemove(index)}>
            <IconClose />
          </IconButton>
        </li>
      ))}
    </ul>
  )
}
