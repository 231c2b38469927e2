import type { ReactNode } from 'react'
import type { LinkedFile } from '@/core/rules/files/files'
import { safeHref } from '@/core/text/safe-href'
import { useFileOpenAction } from './use-file-open-action'

type PreviewableFile = LinkedFile & { downloadUrl?: string | null }

/** A file's name that previews, opens or downloads it. Without an address that is safe to follow, it is only text. */
export function FileLink(props: { file: PreviewableFile; className?: string; children?: ReactNode }) {
  const { file, className, children = file.name } = props
  const { onClick, note, viewer } = useFileOpenAction(file)
  const href = safeHref(file.downloadUrl) ?? safeHref(file.url)
  if (!href) return <span className={className}>{children}</span>
  return (
    <>
      <a
        className={className ?? 'kv-link'}
        href={href}
        download={file.name}
        target="_blank"
        rel="noopener noreferrer"
        onClick={onClick}
      >
        {children}
      </a>
      {note && (
        <small className="kv-hint" role="status">
          {` ${note}`}
        </small>
      )}
      {viewer}
    </>
  )
}
