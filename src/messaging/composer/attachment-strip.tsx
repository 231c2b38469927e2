import type { Attachment } from '@/core/api/chat/uploads'
import { formatWholeKilobytes } from '@/core/format/bytes'
import { dotted } from '@/core/rules/lists'
import { safeHref } from '@/core/text/safe-href'
import { IconButton } from '@/ui/button'
import { IconClose, IconPaperclip } from '@/ui/icons'
import { ignoreLatePresses } from '@/ui/layers/stray-presses'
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
    <ul ref={ignoreLatePresses} className="kv-draft-files">
      {files.map(({ url, key = url, name, kind, mime, size }, index) => (
        <li key={key}>
          <span className="kv-tile kv-tone-gray">
            {kind === 'img' ? <FramedPicture src={safeHref(url)} /> : <IconPaperclip />}
          </span>
          <RowText title={name} meta={dotted(mime || kind, size && formatWholeKilobytes(size))} />
          <IconButton label={removeLabel} aria-description={name} onClick={() => onRemove(index)}>
            <IconClose />
          </IconButton>
        </li>
      ))}
    </ul>
  )
}
