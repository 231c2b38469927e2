import type { ClientPolicy } from '@/core/api/account/account'
import { safeHref } from '@/core/text/safe-href'

const DESKTOP_OS_ORDER = ['macos', 'windows', 'linux'] as const

type DesktopOs = (typeof DESKTOP_OS_ORDER)[number]

export function guessDesktopOs(userAgent: string): DesktopOs | null {
  // Phones and tablets name the desktop system that theirs descends from.
  if (/iPhone|iPad|iPod|Android/i.test(userAgent)) return null
  if (/Windows/i.test(userAgent)) return 'windows'
  if (/Macintosh|Mac OS X/i.test(userAgent)) return 'macos'
  return /Linux|X11/i.test(userAgent) ? 'linux' : null
}

export function desktopDownloadChoices(
  policy: Pick<ClientPolicy, 'desktopDownloads' | 'desktopDownloadUrl'> | null,
  guessed: DesktopOs | null,
) {
  const addresses = policy?.desktopDownloads ?? { macos: policy?.desktopDownloadUrl }
  const listed = DESKTOP_OS_ORDER.flatMap((os) => {
    const url = safeHref(addresses[os])
    return url ? { os, url } : []
  })
  const primary = listed.find(({ os }) => os === guessed)
  return { primary, others: listed.filter((entry) => entry !== primary) }
}
