import { useEffect, useRef, useState } from 'react'
import type { Requirement, RequirementContent, RequirementVersion } from '@/core/api/live/requirements'
import { useTranslate } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import {
  canConfirmRequirementVersion,
  changedItemIds,
  placedItems,
  requirementDeliveryState,
  requirementItemText,
  saysSomething,
} from '@/core/rules/live/requirements'
import { Button, type ButtonProps } from '@/ui/button'
import { IconBranch, IconCheck, IconColumns, IconPen, IconPhone, IconPlus, IconRepeat, IconSend } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { takeLostFocusLater } from '@/ui/layers/focus'
import { materialStatusText, requirementBlockLabel } from '@/ui/requirement-kit'
import { requirementsApi } from './api'
import { RequirementContentView } from './content-view'
import { BackButton, DeliveryQuestion, RequirementHead } from './head'
import { type ItemEdit, useItemEdits } from './item-edits'
import { RequirementFilePicker, RequirementMaterialsList } from './materials'
import { RequirementLinkButton, requirementTitle, WhenLoaded } from './parts'
import { SpeakerAssignmentPanel } from './speakers'
import { RequirementMergePicker, RequirementSplit } from './split-merge'
import { isBeingRead, type RequirementPanel, useRequirement } from './use-requirement'
import { RequirementVersionCompare, RequirementVersions, ViewedVersionNote } from './versions'

type View =
  | { name: 'current' | 'edit' | 'split' | 'compare' | 'merge' | 'files' }
  | { name: 'deliver'; v: number }
  | { name: 'version'; version: RequirementVersion; content: RequirementContent }
  | { name: 'speakers'; materialId: string; remap: boolean }

const CURRENT: View = { name: 'current' }

interface DetailProps {
  id: string
  /** The chat whose files can become materials. */
  conversationId?: string
  /** None while no call can start. */
  onInterview?(requirement: Requirement): void
  onOpen(id: string): void
  onBack?(): void
  onTitle?(title: string): void
}

/** Give it the id as its key: nothing carries over to another requirement. */
export function RequirementDetailPanel({ id, conversationId, onInterview, onOpen, onBack, onTitle }: DetailProps) {
  const t = useTranslate()
  const { detail, busy, run, error, notice, report } = useRequirement(id)
  const [view, setView] = useState<View>(CURRENT)
  const root = useRef<HTMLDivElement>(null)
  /** Grows with every turn to another view, so that a version that arrives late isn't shown. */
  const turns = useRef(0)
  const document = detail.data
  const title = document && requirementTitle(document.requirement)
  useEffect(() => void (title && onTitle?.(title)), [title, onTitle])
  // A change takes away, or disables, the button that asked for it.
  useEffect(() => void (busy || (title && view && takeLostFocusLater(() => root.current))), [busy, title, view])

  if (!document)
    return (
      <div>
        {onBack && <BackButton onBack={onBack} />}
        <WhenLoaded of={detail}>{() => null}</WhenLoaded>
      </div>
    )

  const panel: RequirementPanel = { document, busy, run }
  const onClose = () => setView(CURRENT)

  function show(next: View) {
    turns.current++
    report(null)
    setView(next)
  }

  async function viewVersion(number: number) {
    const turn = ++turns.current
    const loaded = await requirementsApi.version(id, number).catch(() => null)
    if (turn !== turns.current) return
    if (loaded) show({ name: 'version', ...loaded })
    else report(t('live.req.err'))
  }

  function body({ requirement, content, permissions, materials }: RequirementPanel['document']) {
    const material = view.name === 'speakers' && materials.find(({ id }) => id === view.materialId)
    if (material)
      return <SpeakerAssignmentPanel panel={panel} material={material} onClose={onClose} remap={view.remap} />
    if (view.name === 'files' && conversationId)
      return <RequirementFilePicker panel={panel} conversationId={conversationId} onClose={onClose} />
    if (view.name === 'compare') return <RequirementVersionCompare document={panel.document} onClose={onClose} />
    if (view.name === 'merge') return <RequirementMergePicker panel={panel} onClose={onClose} />
    if (view.name === 'split') return <RequirementSplit panel={panel} onClose={onClose} />
    if (view.name === 'edit')
      return (
        <>
          <InfoNote>{t('live.req.p.editHint')}</InfoNote>
          <RequirementContentView panel={panel} content={content} mode="edit" />
        </>
      )
    const past = view.name === 'version' ? view : null
    return (
      <div className="kv-req-body">
        <div key={past?.version.version}>
          {past && <ViewedVersionNote version={past.version} onBack={onClose} />}
          <RequirementContentView
            panel={panel}
            mode="read"
            content={past?.content ?? content}
            highlighted={changedItemIds(past?.version.change)}
            canResolve={!past && permissions.canManage && !requirement.archived}
          />
        </div>
        <div>
          <RequirementVersions
            document={panel.document}
            viewed={past?.version.version}
            onView={viewVersion}
            onOpen={onOpen}
          />
          <RequirementMaterialsList
            panel={panel}
            onSpeakers={(materialId, remap) => show({ name: 'speakers', materialId, remap })}
          />
        </div>
      </div>
    )
  }

  const { materials } = document
  const told = materials.find(({ id }) => id === notice?.materialId)
  // Once it has been read, the material itself says what came of it.
  const outcome = told && !isBeingRead(told) && dotted(told.title, materialStatusText(t, told))
  const fault = error ?? (told?.status === 'failed' && outcome)
  const nameless = materials.find(({ status, audio }) => status === 'awaiting_speakers' && audio?.canTranscript)
  return (
    <div ref={root} tabIndex={-1} className="kv-req">
      <RequirementHead document={document} onBack={onBack} />
      <RequirementActions
        panel={panel}
        view={view}
        show={show}
        report={report}
        onInterview={onInterview}
        hasChat={Boolean(conversationId)}
        onClose={onClose}
      />
      {view.name === 'deliver' && <DeliveryQuestion panel={panel} v={view.v} onClose={onClose} />}
      <div className="kv-req-said">
        {fault && (
          <InfoNote tone="alarm" role="alert">
            {fault}
          </InfoNote>
        )}
        <p role="status">
          {notice && !fault && told?.status !== 'awaiting_speakers' && (
            <>
              <IconCheck />
              {outcome || notice.text}
            </>
          )}
          {notice?.link && (
            <RequirementLinkButton onClick={() => notice.link && onOpen(notice.link.id)}>
              {t('live.req.p.openSplit', { title: notice.link.title })}
            </RequirementLinkButton>
          )}
        </p>
      </div>
      {nameless && view.name === 'current' && (
        <InfoNote tone="warn">
          {dotted(nameless.title, materialStatusText(t, nameless))}{' '}
          <RequirementLinkButton onClick={() => show({ name: 'speakers', materialId: nameless.id, remap: false })}>
            {t('live.req.material.speakersAction')}
          </RequirementLinkButton>
        </InfoNote>
      )}
      {body(document)}
    </div>
  )
}

interface ActionsProps extends Pick<DetailProps, 'onInterview'> {
  panel: RequirementPanel
  view: View
  hasChat: boolean
  show(view: View): void
  report(error: string): void
  /** Back, with what was last said still in sight. */
  onClose(): void
}

function RequirementActions({ panel, view, hasChat, show, report, onClose, onInterview }: ActionsProps) {
  const t = useTranslate()
  const { written, save } = useItemEdits(panel)
  const { document, busy, run } = panel
  const { requirement, permissions, content, versions } = document
  const isOpen = !requirement.archived
  const mayManage = isOpen && permissions.canManage
  const v = view.name === 'version' ? view.version.version : requirement.currentVersion
  const delivery = (view.name === 'current' || view.name === 'deliver') && requirementDeliveryState(document).button
  const action = (label: string, icon: ButtonProps['icon'], to: View | (() => void), more?: ButtonProps) => (
    <Button
      key={label}
      icon={icon}
      variant="ghost"
      disabled={busy}
      onClick={() => (typeof to === 'function' ? to() : show(to))}
      {...more}
    >
      {label}
    </Button>
  )
  const confirm = () => run(requirementsApi.confirm(requirement.id, v), () => t('live.req.confirmedNotice', { v }))

  if (view.name === 'split')
    return (
      <div className="kv-actions">{action(t('live.req.p.done'), <IconCheck />, CURRENT, { variant: 'plain' })}</div>
    )
  if (view.name === 'edit') {
    const placeOf = ({ block, item }: ItemEdit) =>
      dotted(requirementBlockLabel(t, block), item && requirementItemText(block, item))
    async function finish() {
      const emptied = written.find(({ fields }) => !saysSomething(fields))
      if (emptied) report(`${placeOf(emptied)}：${t('live.notes.emptyField')}`)
      else if (written.length === 0) show(CURRENT)
      else if (await save(written)) onClose()
    }
    return (
      <div className="kv-actions">
        {action(t('live.req.p.done'), <IconCheck />, finish, { variant: 'plain', busy })}
      </div>
    )
  }
  const canConfirm = isOpen && canConfirmRequirementVersion(document, v)
  // One action leads: the interview where it is offered, otherwise the next step towards delivery.
  const next = isOpen && onInterview ? 'ghost' : 'primary'
  return (
    <div className="kv-actions kv-req-actions">
      {isOpen && permissions.canEdit && action(t('live.req.p.edit'), <IconPen />, { name: 'edit' })}
      {mayManage && placedItems(content).size > 1 && action(t('live.req.p.split'), <IconBranch />, { name: 'split' })}
      {mayManage && action(t('live.req.p.merge'), <IconRepeat />, { name: 'merge' })}
      {versions.length > 1 && action(t('live.req.p.compare'), <IconColumns />, { name: 'compare' })}
      {canConfirm && action(t('live.req.action.confirm', { v }), <IconCheck />, confirm, { variant: next })}
      {delivery &&
        (delivery.version === null ? (
          <span className="kv-req-off">
            <Button variant="ghost" disabled icon={<IconSend />}>
              {t('live.req.d.actionOff')}
            </Button>
            <small className="kv-row-meta">{t('live.req.d.notConfirmed')}</small>
          </span>
        ) : (
          action(
            t('live.req.d.action', { v: delivery.version }),
            <IconSend />,
            { name: 'deliver', v: delivery.version },
            { variant: canConfirm ? 'ghost' : next, disabled: busy || view.name === 'deliver' },
          )
        ))}
      {isOpen && hasChat && action(t('live.req.action.addMaterial'), <IconPlus />, { name: 'files' })}
      {isOpen &&
        onInterview &&
        action(t('live.req.action.interview'), <IconPhone />, () => onInterview(requirement), { variant: 'primary' })}
    </div>
  )
}
