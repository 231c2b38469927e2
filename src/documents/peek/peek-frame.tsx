// What the peeks share: a look at a board, an event or a document without leaving the chat.
import { type ReactNode, useRef } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { Button, IconButton } from '@/ui/button'
import { IconClose, IconExternal } from '@/ui/icons'
import { useInitialFocus, useReturnFocus } from '@/ui/layers/focus'
import { EmptyState } from '@/ui/states'
import './peek.css'

interface PeekFrameProps {
  icon: ReactNode
  label: string
  title: string
  meta?: string
  onClose(): void
  onOpenFull?(): void
  children: ReactNode
}

export function PeekFrame({ icon, label, title, meta, onClose, onOpenFull, children }: PeekFrameProps) {
  const t = useBaseTranslate()
  const panel = useRef<HTMLElement>(null)
  useReturnFocus()
  useInitialFocus(panel)
  return (
    <aside ref={panel} className="kv-sheet kv-peek" aria-label={title} tabIndex={-1}>
      <header>
        <span className="kv-tile kv-tone-blue">{icon}</span>
        <div className="kv-row-main">
          <small>{label}</small>
          <h2 className="kv-cut" title={title}>
            {title}
          </h2>
          {meta && <p className="kv-row-meta">{meta}</p>}
        </div>
        {onOpenFull && (
          <IconButton label={t('peek.openFull')} onClick={onOpenFull}>
            <IconExternal />
          </IconButton>
        )}
        <IconButton label={t('peek.closeArtifact')} onClick={onClose}>
          <IconClose />
        </IconButton>
      </header>
      {children}
    </aside>
  )
}

interface PeekNoticeProps {
  icon: ReactNode
  title: string
  onClose(): void
}

/** It has a way out too: on a phone a peek covers the whole screen. */
export const PeekLoading = (props: PeekNoticeProps) => <PeekNotice {...props} tone="gray" />

export const PeekUnavailable = (props: PeekNoticeProps & { detail: string }) => <PeekNotice {...props} tone="red" />

function PeekNotice({ icon, title, detail, tone, onClose }: PeekNoticeProps & { detail?: string; tone: string }) {
  const t = useBaseTranslate()
  return (
    <div className="kv-sheet kv-peek justify-center">
      <EmptyState
        icon={<span className={`kv-tile kv-tone-${tone}`}>{icon}</span>}
        hint={detail}
        action={<Button onClick={onClose}>{t('peek.closeButton')}</Button>}
      >
        <p role="status">{title}</p>
      </EmptyState>
    </div>
  )
}
