import { safeHref } from '../text/safe-href'

function follow(attributes: Partial<Pick<HTMLAnchorElement, 'href' | 'target' | 'rel' | 'download'>>) {
  Object.assign(document.createElement('a'), attributes).click()
}

/** Without opener or referrer. An address that no link may point at is not opened. */
export function openInNewTab(address: string): void {
  const href = safeHref(address)
  if (href) follow({ href, target: '_blank', rel: 'noopener noreferrer' })
}

const SAVE_STARTS_WITHIN_MS = 10_000

export function saveBlob(blob: Blob, name: string): void {
  const href = URL.createObjectURL(blob)
  follow({ href, download: name })
  // Safari reads the address only some time after the click.
  setTimeout(() => URL.revokeObjectURL(href), SAVE_STARTS_WITHIN_MS)
}
