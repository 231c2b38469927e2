import { useEffect, useState } from 'react'
import {
  fetchLinkPreview,
  LINK_PREVIEW_CACHE,
  LINK_PREVIEW_HEIGHT,
  LINK_PREVIEW_THUMB_SIZE,
} from '@/core/chat/link-previews'
import { urlHost } from '@/core/rules/addresses'
import { safeHref } from '@/core/text/safe-href'
import { cssVars } from '@/ui/css-vars'
import { IconLink } from '@/ui/icons'
import { FramedPicture } from './framed-picture'
import './link-preview-card.css'

const SIZES = cssVars({ height: `${LINK_PREVIEW_HEIGHT}px`, thumb: `${LINK_PREVIEW_THUMB_SIZE}px` })

const siteOf = (url: string) => urlHost(url).replace(/^www\./, '')

/** Has one size whatever the answer is, so that nothing below it moves. Key it by its address. */
export function LinkPreviewCard({ url }: { url: string }) {
  const [preview, setPreview] = useState(() => LINK_PREVIEW_CACHE.get(url))
  useEffect(() => void fetchLinkPreview(url).then(setPreview), [url])

  if (preview === undefined) return <div className="kv-link-preview" style={SIZES} />
  const href = safeHref(preview?.url) ?? safeHref(url)
  return (
    <a className="kv-link-preview" style={SIZES} href={href} target="_blank" rel="noopener noreferrer">
      <span className="kv-link-thumb">{preview ? <FramedPicture src={safeHref(preview.image)} /> : <IconLink />}</span>
      {preview ? (
        <span className="kv-row-main">
          <small className="kv-cut">{preview.siteName || siteOf(preview.finalUrl || href || url)}</small>
          <b className="kv-row-title kv-cut">{preview.title}</b>
          <span className="kv-row-meta kv-cut">{preview.description}</span>
        </span>
      ) : (
        <span className="kv-cut">{siteOf(url)}</span>
      )}
    </a>
  )
}
