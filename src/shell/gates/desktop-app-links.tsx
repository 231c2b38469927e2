import { useBaseTranslate } from '@/core/i18n'
import { appDeepLink, authDeepLink } from '@/core/rules/addresses'

/** A setting of the build. Without it no download is offered. */
export const DOWNLOAD_PAGE_URL: string = import.meta.env.DOWNLOAD_PAGE_URL ?? ''

export function navigateTo(address: string): void {
  try {
    location.href = address
  } catch {
    // Some browsers throw on a scheme that no installed app claims.
  }
}

export const openDesktopApp = () => navigateTo(appDeepLink('open'))

export const desktopHandoverLink = (token: string, companyId?: string | null) =>
  authDeepLink(String(new URLSearchParams({ token, ...(companyId && { companyId }) })))

function downloadKey(userAgent: string) {
  if (/Mac OS X|Macintosh/i.test(userAgent)) return 'download.forMac'
  return /Windows NT/i.test(userAgent) ? 'download.forWindows' : 'download.generic'
}

const VARIANTS = {
  'button-primary': 'kv-btn kv-btn-wide kv-btn-primary',
  'button-secondary': 'kv-btn kv-btn-wide',
  text: undefined,
}

export function DownloadLink({ variant, label }: { variant: keyof typeof VARIANTS; label?: string }) {
  const t = useBaseTranslate()
  if (!DOWNLOAD_PAGE_URL) return null
  return (
    <a className={VARIANTS[variant]} href={DOWNLOAD_PAGE_URL}>
      {label ?? t(downloadKey(navigator.userAgent))}
    </a>
  )
}
