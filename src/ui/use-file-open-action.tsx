import { type MouseEvent, useState } from 'react'
import { downloadOnDesktop, downloadViaDesktop, openFileLocally, previewPlan } from '@/core/device/files'
import { useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import type { LinkedFile } from '@/core/rules/files/files'
import { safeHref } from '@/core/text/safe-href'

const NOTES = { opening: 'fp.opening', noApp: 'fp.noApp', failed: 'fp.openFailed' } as const

/** What a click on a link to this file does. Without an `action`, a browser follows the link. */
export function useFileOpenAction(file: LinkedFile & { downloadUrl?: string | null }) {
  const t = useTranslate()
  const [viewing, setViewing] = useState(false)
  const [note, setNote] = useState<keyof typeof NOTES | null>(null)
  const { name } = file
  const url = safeHref(file.url)
  const action = previewPlan({ ...file, url })

  async function onClick(event: MouseEvent) {
    if (!url) return
    if (!action) return downloadOnDesktop(event, url, name)
    event.preventDefault()
    if (action.type === 'preview') return setViewing(true)
    setNote('opening')
    const result = await openFileLocally(url, name)
    setNote(result === 'opened' ? null : result)
    if (result === 'noApp') await downloadViaDesktop(url, name)
  }

  const viewer = viewing && url && action?.type === 'preview' && (
    <Slot
      name="FilePreview"
      props={{
        url,
        downloadUrl: safeHref(file.downloadUrl),
        name,
        kind: action.kind,
        onClose: () => setViewing(false),
      }}
    />
  )
  return { action, onClick, viewer, note: note && t(NOTES[note]) }
}
