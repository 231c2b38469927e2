import { readDesktopFile } from '@/core/device/files'
import { IS_DESKTOP_SHELL } from '@/core/device/surface'
import { decodeTextBytes, type PreviewKind, previewSizeLimit } from '@/core/rules/files/files'
import { openWorkbook, type SheetReader } from './sheet-reader'

export type Bytes = Uint8Array<ArrayBuffer>

export type PreviewState =
  | { type: 'loading' }
  | { type: 'media'; kind: 'video' | 'audio' }
  | { type: 'sheet'; reader: SheetReader }
  | { type: 'pdf'; bytes: Bytes }
  | { type: 'text'; text: string }
  | { type: 'error'; reason: 'tooLarge' | 'failed' }

/** Stops reading at the limit, since an answer need not say its length, or say it truly. */
export async function fetchPreviewBytes(url: string, maxBytes: number, signal: AbortSignal) {
  if (IS_DESKTOP_SHELL) return readDesktopFile(url, maxBytes)
  const response = await fetch(url, { credentials: 'omit', signal })
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const reader = response.body?.getReader()
  const parts: Bytes[] = []
  let size = 0
  while (Math.max(size, Number(response.headers.get('content-length'))) <= maxBytes) {
    const part = await reader?.read()
    if (!part?.value) return new Uint8Array(await new Blob(parts).arrayBuffer())
    parts.push(part.value)
    size += part.value.length
  }
  await reader?.cancel()
  return 'tooLarge'
}

/** A frame doesn't tell that it can't show its file. Viewers accept some bytes before the header. */
const hasPdfHeader = (bytes: Bytes) => new TextDecoder('latin1').decode(bytes.subarray(0, 1024)).includes('%PDF-')

export async function loadPreview(
  { url, name, kind, mobile }: { url: string; name: string; kind: PreviewKind; mobile: boolean },
  signal: AbortSignal,
): Promise<PreviewState> {
  if (kind === 'video' || kind === 'audio') return { type: 'media', kind }
  const bytes = await fetchPreviewBytes(url, previewSizeLimit(kind, mobile), signal)
  if (bytes === 'tooLarge') return { type: 'error', reason: bytes }
  if (kind === 'sheet') return { type: 'sheet', reader: await openWorkbook(bytes, name, signal) }
  if (kind !== 'pdf') return { type: 'text', text: decodeTextBytes(bytes) }
  if (!hasPdfHeader(bytes)) throw new Error('not a PDF')
  return { type: 'pdf', bytes }
}
