// Copying and downloading a picture. Nothing throws: each answers with the key of what to tell the person.
import { writeClipboardText } from '@/core/device/clipboard'
import { downloadViaDesktop, hasDesktopDownload } from '@/core/device/files'
import { openInNewTab, saveBlob } from '@/core/device/links'
import { IS_NATIVE_APP } from '@/core/device/surface'

export type ViewerNotice = `imageView.${'copied' | 'copiedUrl' | 'copyFailed' | 'downloaded' | 'downloadFailed'}`

const DESKTOP_NOTICES: Partial<Record<string, ViewerNotice>> = {
  completed: 'imageView.downloaded',
  interrupted: 'imageView.downloadFailed',
}

async function fetchImage(src: string): Promise<Blob> {
  const response = await fetch(src)
  // The page of an error would otherwise be saved under the picture's name.
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  return response.blob()
}

export async function downloadImage(src: string, name: string, downloadSrc?: string | null) {
  if (hasDesktopDownload()) return DESKTOP_NOTICES[(await downloadViaDesktop(src, name)) ?? '']
  if (downloadSrc && !IS_NATIVE_APP) return void openInNewTab(downloadSrc)
  try {
    saveBlob(await fetchImage(src), name)
    return 'imageView.downloaded'
  } catch {
    return void openInNewTab(src)
  }
}

export async function imageBlobToPng(blob: Blob): Promise<Blob> {
  const image = new Image()
  image.src = URL.createObjectURL(blob)
  try {
    await image.decode()
    const canvas = document.createElement('canvas')
    canvas.width = image.naturalWidth
    canvas.height = image.naturalHeight
    const context = canvas.getContext('2d')
    if (!context) throw new Error('canvas 2d unavailable')
    context.drawImage(image, 0, 0)
    const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'))
    if (!png) throw new Error('toBlob failed')
    return png
  } finally {
    URL.revokeObjectURL(image.src)
  }
}

export async function copyImage(src: string): Promise<ViewerNotice> {
  const png = fetchImage(src).then((blob) => (blob.type === 'image/png' ? blob : imageBlobToPng(blob)))
  try {
    // Safari only lets the click itself write, so the clipboard is handed the promise.
    const write = async () => navigator.clipboard.write([new ClipboardItem({ 'image/png': png })])
    await Promise.all([png, write()])
    return 'imageView.copied'
  } catch {
    return writeClipboardText(src).then(
      () => 'imageView.copiedUrl',
      () => 'imageView.copyFailed',
    )
  }
}
