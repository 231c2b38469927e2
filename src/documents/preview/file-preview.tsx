import { useEffect, useRef, useState } from 'react'
import { canOpenLocally, downloadOnDesktop, isMobileDevice, openFileLocally } from '@/core/device/files'
import { IS_DESKTOP_SHELL } from '@/core/device/surface'
import { errorMessage } from '@/core/errors'
import { useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { isLocallyOpenableName } from '@/core/rules/files/files'
import type { Slots } from '@/core/slots'
import { Button, IconButton } from '@/ui/button'
import { IconClose, IconDownload, IconExternal, IconHeadphones } from '@/ui/icons'
import { useInitialFocus } from '@/ui/layers/focus'
import { Layer } from '@/ui/layers/layer'
import { MarkdownBody } from '@/ui/markdown/markdown-body'
import { VerbatimText } from '@/ui/markdown/verbatim-text'
import { loadPreview, type PreviewState } from './load-preview'
import { PdfPreview } from './pdf-preview'
import { PreviewNotice } from './preview-notice'
import { SheetPreview } from './sheet-preview'
import './preview.css'

type FilePreviewProps = Slots['FilePreview']

/** The desktop app's own title bar stays in reach. */
const PREVIEW_TOP_INSET_PX = 44
const OPEN_NOTES = { opening: 'fp.opening', noApp: 'fp.noAppHere', failed: 'fp.openFailed' } as const
const FAILED: PreviewState = { type: 'error', reason: 'failed' }

export function FilePreview(props: FilePreviewProps) {
  const panel = useRef<HTMLDivElement>(null)
  const mobile = isMobileDevice()
  useInitialFocus(panel)
  return (
    <Layer modal onClose={props.onClose}>
      <div
        className="kovra-shell kv-preview"
        data-mobile={mobile || undefined}
        style={{ top: IS_DESKTOP_SHELL ? PREVIEW_TOP_INSET_PX : 0 }}
      >
        <div ref={panel} role="dialog" aria-modal aria-label={props.name} tabIndex={-1} className="kv-popover">
          <Slot name="LiveMiniBar" props={{ conversationId: null, onComeBack: props.onClose }} />
          <PreviewHeader {...props} />
          <PreviewBody {...props} mobile={mobile} />
        </div>
      </div>
    </Layer>
  )
}

function PreviewHeader({ url, downloadUrl, name, onClose }: FilePreviewProps) {
  const t = useTranslate()
  const [note, setNote] = useState<keyof typeof OPEN_NOTES | null>(null)

  async function openLocally() {
    setNote('opening')
    const result = await openFileLocally(url, name)
    setNote(result === 'opened' ? null : result)
  }

  return (
    <header>
      <h2 className="kv-cut" title={name}>
        {name}
      </h2>
      <small role="status">{note && t(OPEN_NOTES[note])}</small>
      {canOpenLocally() && isLocallyOpenableName(name) && (
        <Button variant="ghost" icon={<IconExternal />} onClick={openLocally}>
          {t(IS_DESKTOP_SHELL ? 'fp.openLocal' : 'fp.openSystem')}
        </Button>
      )}
      <a
        className="kv-btn"
        href={downloadUrl ?? url}
        download={name}
        target="_blank"
        rel="noopener noreferrer"
        onClick={(event) => downloadOnDesktop(event, url, name)}
      >
        <IconDownload />
        {t('fp.download')}
      </a>
      <IconButton label={t('fp.close')} onClick={onClose}>
        <IconClose />
      </IconButton>
    </header>
  )
}

function PreviewBody({ url, name, kind, mobile }: FilePreviewProps & { mobile: boolean }) {
  const [state, setState] = useState<PreviewState>({ type: 'loading' })

  useEffect(() => {
    const closing = new AbortController()
    const { signal } = closing
    setState({ type: 'loading' })
    loadPreview({ url, name, kind, mobile }, signal).then(
      (loaded) => signal.aborted || setState(loaded),
      (error) => {
        if (signal.aborted) return
        console.warn('[kovra] file preview failed', name, errorMessage(error))
        setState(FAILED)
      },
    )
    return () => closing.abort()
  }, [url, name, kind, mobile])

  const player = { src: url, controls: true, preload: 'metadata', onError: () => setState(FAILED) }
  switch (state.type) {
    case 'loading':
      return <PreviewNotice reason="loading" />
    case 'error':
      return <PreviewNotice reason={state.reason} />
    case 'sheet':
      return <SheetPreview reader={state.reader} />
    case 'pdf':
      return <PdfPreview bytes={state.bytes} mobile={mobile} />
    case 'text':
      return (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
        <section className="kv-preview-text" aria-label={name} tabIndex={0}>
          {kind === 'markdown' ? <MarkdownBody body={state.text} /> : <VerbatimText text={state.text} />}
        </section>
      )
    case 'media':
      return state.kind === 'video' ? (
        <video {...player} playsInline>
          <track kind="captions" />
        </video>
      ) : (
        <div className="kv-empty kv-preview-audio">
          <IconHeadphones />
          <b>{name}</b>
          <audio {...player}>
            <track kind="captions" />
          </audio>
        </div>
      )
  }
}
