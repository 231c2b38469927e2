import type { PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { useCallback, useEffect, useRef, useState } from 'react'
import { VList } from 'virtua'
import { useTranslate } from '@/core/i18n'
import type { Bytes } from './load-preview'
import { PreviewNotice } from './preview-notice'

const DRAWN_AHEAD_PX = 600
const MAX_PIXEL_RATIO = 2

/** Phones show only a PDF's first page in a frame, and a browser whose viewer is switched off would download it. */
export function PdfPreview({ bytes, mobile }: { bytes: Bytes; mobile: boolean }) {
  const drawsItself = mobile || navigator.pdfViewerEnabled === false
  return drawsItself ? <PdfCanvasPreview bytes={bytes} /> : <PdfFramePreview bytes={bytes} />
}

function PdfFramePreview({ bytes }: { bytes: Bytes }) {
  const t = useTranslate()
  const [address, setAddress] = useState<string>()
  useEffect(() => {
    // The type is ours, not the server's: as anything else, the file could run as a page of this origin.
    const blobUrl = URL.createObjectURL(new Blob([bytes], { type: 'application/pdf' }))
    setAddress(blobUrl)
    return () => URL.revokeObjectURL(blobUrl)
  }, [bytes])
  return address && <iframe src={address} title={t('fp.pdfTitle')} />
}

async function loadPdfDocument(bytes: Bytes, signal: AbortSignal) {
  const [renderer, worker] = await Promise.all([
    import('pdfjs-dist/legacy/build/pdf.mjs'),
    import('pdfjs-dist/legacy/build/pdf.worker.min.mjs?url'),
  ])
  signal.throwIfAborted()
  renderer.GlobalWorkerOptions.workerSrc = worker.default
  const task = renderer.getDocument({
    // A copy, since the renderer hands its buffer to the worker.
    data: bytes.slice(),
    // Without the character maps, Chinese in a font that isn't embedded vanishes with no error.
    cMapUrl: '/pdf/cmaps/',
    standardFontDataUrl: '/pdf/standard_fonts/',
    wasmUrl: '/pdf/wasm/',
    iccUrl: '/pdf/iccs/',
  })
  signal.addEventListener('abort', () => task.destroy().catch(() => {}))
  const pdf = await task.promise
  const { width, height } = (await pdf.getPage(1)).getViewport({ scale: 1 })
  return { pdf, aspect: height / width, pages: Array.from({ length: pdf.numPages }, (_, index) => index) }
}

function PdfCanvasPreview({ bytes }: { bytes: Bytes }) {
  const t = useTranslate()
  const [state, setState] = useState<Awaited<ReturnType<typeof loadPdfDocument>> | 'loading' | 'failed'>('loading')
  const [drawn, setDrawn] = useState<number[]>([])
  const keep = useCallback((index: number) => setDrawn((kept) => [...new Set([...kept, index])]), [])

  useEffect(() => {
    const closing = new AbortController()
    loadPdfDocument(bytes, closing.signal).then(setState, () => closing.signal.aborted || setState('failed'))
    return () => closing.abort()
  }, [bytes])

  if (typeof state === 'string') return <PreviewNotice reason={state} />
  return (
    <VList
      className="kv-preview-pages"
      role="region"
      aria-label={t('fp.pdfTitle')}
      tabIndex={0}
      data={state.pages}
      bufferSize={DRAWN_AHEAD_PX}
      keepMounted={drawn}
    >
      {(index) => <PdfPageCanvas key={index} pdf={state.pdf} index={index} aspect={state.aspect} onDrawn={keep} />}
    </VList>
  )
}

async function drawPage(pdf: PDFDocumentProxy, index: number, canvas: HTMLCanvasElement): Promise<void> {
  const page = await pdf.getPage(index + 1)
  const pixels = canvas.clientWidth * Math.min(devicePixelRatio || 1, MAX_PIXEL_RATIO)
  if (pixels === 0) throw new Error('the page is not shown')
  const viewport = page.getViewport({ scale: pixels / page.getViewport({ scale: 1 }).width })
  canvas.width = Math.floor(viewport.width)
  canvas.height = Math.floor(viewport.height)
  await page.render({ canvas, viewport }).promise
}

function PdfPageCanvas(props: { pdf: PDFDocumentProxy; index: number; aspect: number; onDrawn(index: number): void }) {
  const { pdf, index, aspect, onDrawn } = props
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    // A page that can't be drawn stays blank.
    if (canvas.current)
      drawPage(pdf, index, canvas.current).then(
        () => onDrawn(index),
        () => {},
      )
  }, [pdf, index, onDrawn])
  return <canvas ref={canvas} data-page={index + 1} style={{ aspectRatio: 1 / aspect }} />
}
