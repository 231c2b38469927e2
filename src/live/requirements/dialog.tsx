import { useState } from 'react'
import type { Requirement } from '@/core/api/live/requirements'
import { useTranslate } from '@/core/i18n'
import { IconChevronRight, IconList } from '@/ui/icons'
import { takeLostFocus } from '@/ui/layers/focus'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { RequirementStatusBadge, requirementSummaryLine, useRequirementTimeFormat } from '@/ui/requirement-kit'
import { EmptyState } from '@/ui/states'
import { useRequirementList } from './api'
import { RequirementDetailPanel } from './detail-panel'
import { requirementTitle, WhenLoaded } from './parts'

interface DialogProps {
  conversationId: string
  /** Opens on this one, with no way back to a list. */
  initialId?: string
  onInterview?(requirement: Requirement): void
  onClose(): void
}

export function RequirementDialog({ conversationId, initialId, onInterview, onClose }: DialogProps) {
  const t = useTranslate()
  const [id, setId] = useState(initialId)
  const [title, setTitle] = useState('')

  function open(next?: string) {
    setId(next)
    setTitle('')
  }

  function interview(requirement: Requirement) {
    onClose()
    onInterview?.(requirement)
  }

  return (
    <ModalDialog
      title={title ? t('live.req.dialog.titleOne', { title }) : t('live.req.dialog.title')}
      width={680}
      className="kv-req-dialog"
      onClose={onClose}
    >
      {id ? (
        <RequirementDetailPanel
          key={id}
          id={id}
          conversationId={conversationId}
          onInterview={onInterview && interview}
          onOpen={open}
          onBack={initialId ? undefined : () => open()}
          onTitle={setTitle}
        />
      ) : (
        <RequirementPickList onOpen={open} />
      )}
    </ModalDialog>
  )
}

function RequirementPickList({ onOpen }: { onOpen(id: string): void }) {
  const [t, time, list] = [useTranslate(), useRequirementTimeFormat(), useRequirementList()]
  return (
    <WhenLoaded of={list}>
      {(requirements) => (
        <div ref={takeLostFocus} tabIndex={-1} className="kv-req-list">
          {requirements.length === 0 && <EmptyState icon={<IconList />}>{t('live.req.emptyList')}</EmptyState>}
          {requirements.map((each) => (
            <button key={each.id} type="button" className="kv-row kv-row-flush" onClick={() => onOpen(each.id)}>
              <span className="kv-tile kv-tone-gray">
                <IconList />
              </span>
              <span className="kv-row-main">
                <span className="kv-badges">
                  <b className="kv-row-title grow">{requirementTitle(each)}</b>
                  <RequirementStatusBadge requirement={each} />
                </span>
                <small className="kv-row-meta">{requirementSummaryLine(t, each, time)}</small>
              </span>
              <IconChevronRight />
            </button>
          ))}
        </div>
      )}
    </WhenLoaded>
  )
}
