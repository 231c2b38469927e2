import { type MouseEvent, useState } from 'react'
import {
  canOpenLocally,
  downloadOnDesktop,
  downloadViaDesktop,
  openFileLocally,
  previewPlan,
} from '@/core/device/files'
import { useTranslate } from '@/core/i18n'
import { hasSlot, Slot } from '@/core/registry'
import { type FilePlan, isLocallyOpenableName, type LinkedFile } from '@/core/rules/files/files'
import { safeHref } from '@/core/text/safe-href'

const NOTES = { opening: 'fp.opening', noApp: 'fp.noApp', failed: 'fp.openFailed' } as const

/** Where no feature draws previews, a file that would get one is treated like any other. */
function planFor(file: LinkedFile): FilePlan | null {
  const plan = previewPlan(file)
  if (plan?.type !== 'preview' || hasSlot('FilePreview')) return plan
  return canOpenLocally() && isLocallyOpenableName(file.name) ? { type: 'openLocally' } : null
}

/** What a click on a link to this file does. Without an `action`, a browser follows the link. */
export function useFileOpenAction(file: LinkedFile & { downloadUrl?: string | null }) {
  const t = useTranslate()
  const [viewing, setViewing] = useState(false)
  const [note, setNote] = useState<keyof typeof NOTES | null>(null)
  const { name } = file
  const url = safeHref(file.url)
  const action = planFor({ ...file, url })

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
