import { useId, useState } from 'react'
import type { Named } from '@/core/api/common'
import { extendedApi } from '@/core/api/extended'
import type { WorkItem, WorkItemInput, WorkPriority } from '@/core/api/work/work-items'
import { gistOf } from '@/core/chat/message'
import { withReferenceNames } from '@/core/chat/reference-names'
import { errorMessage } from '@/core/errors'
import { firstLineSummary } from '@/core/format/excerpts'
import { useTranslate } from '@/core/i18n'
import { openBoardCard } from '@/core/navigation/openers'
import { useResource } from '@/core/resource'
import { WORK_ITEM_DESCRIPTION_MAX, WORK_ITEM_PRIORITIES, WORK_ITEM_TITLE_MAX } from '@/core/rules/work/work-items'
import { rememberContext } from '@/core/session/session'
import type { Slots } from '@/core/slots'
import { useParticipants } from '@/core/stores/participants'
import { useUsableAgentFilter } from '@/core/stores/usable-agents'
import { Button } from '@/ui/button'
import { FieldError, FormField } from '@/ui/forms/form-field'
import { Input, TextArea } from '@/ui/forms/input'
import { Select } from '@/ui/forms/select'
import { submitting } from '@/ui/forms/submitting'
import { Checkbox } from '@/ui/forms/toggle'
import { InfoNote } from '@/ui/info-note'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { useRequest } from '@/ui/use-request'
import { optionsOf, usePeopleEmployeesFirst } from '../people'
import { useDraft } from '../use-draft'
import { CardPlaceFields, NoBoards, useCardPlace } from './card-place'
import { useInputs, WorkItemInputsPicker } from './inputs-picker'

interface WorkItemCreateDialogProps {
  source?: { type: 'message' | 'card'; id: string; excerpt?: string }
  presetTitle?: string
  presetProjectId?: string
  presetBoardId?: string
  presetAssignee?: Named
  attachCardId?: string
  requireCard?: boolean
  onClose(): void
  onCreated?(item: WorkItem): void
}

export function AssignWorkDialog({ assigneeId = '', boardId, projectId, onClose, onDone }: Slots['AssignWorkDialog']) {
  const assignee = useParticipants(({ byId }) => byId[assigneeId])
  return (
    <WorkItemCreateDialog
      requireCard
      presetAssignee={assignee}
      presetBoardId={boardId}
      presetProjectId={projectId}
      onClose={onClose}
      onCreated={() => onDone?.()}
    />
  )
}

export function WorkFromMessageDialog({ message, onClose }: Slots['WorkFromMessageDialog']) {
  const text = withReferenceNames(gistOf(message))
  return (
    <WorkItemCreateDialog
      source={{ type: 'message', id: message.id, excerpt: firstLineSummary(text, 120) }}
      presetTitle={firstLineSummary(text)}
      onClose={onClose}
    />
  )
}

export function WorkItemCreateDialog(props: WorkItemCreateDialogProps) {
  const { source, presetAssignee, attachCardId, requireCard, onClose, onCreated } = props
  const t = useTranslate()
  const formId = useId()
  const { values, set } = useDraft({
    title: props.presetTitle ?? '',
    description: '',
    ownerId: presetAssignee?.id ?? '',
    projectId: props.presetProjectId ?? '',
    priority: '' as WorkPriority | '',
    makeCard: !attachCardId,
  })
  const inputs = useInputs(source?.type === 'message' ? source.id : undefined)
  const place = useCardPlace(values.makeCard, props.presetBoardId)
  const projects =
    useResource('wi-projects', () => extendedApi.projects('active')).data?.rows.map(({ project }) => project) ?? []
  const people = usePeopleEmployeesFirst()
    .filter(useUsableAgentFilter())
    .map(({ id, name, kind }) => ({
      id,
      name: kind === 'agent' ? `${name} · ${t('identity.agent')}` : name,
    }))
  // Once it is made, a second press only tries the link again.
  const [unlinked, setUnlinked] = useState<WorkItem>()
  const [created, setCreated] = useState<WorkItem>()
  const { busy, held, error, run } = useRequest((failure) =>
    /already belongs to another work item/i.test(errorMessage(failure)) ? t('wi.cardTaken') : errorMessage(failure),
  )

  const request = (): WorkItemInput => ({
    title: values.title.trim(),
    description: values.description.trim() || null,
    projectId: values.projectId || null,
    ownerId: values.ownerId || null,
    priority: values.priority || null,
    ...(source && { source: { type: source.type, id: source.id } }),
    ...(place.boardId && { createCard: { boardId: place.boardId, columnId: place.columnId } }),
    ...(inputs.uploaded.length > 0 && { inputs: inputs.uploaded }),
    ...(inputs.picked.length > 0 && { sourceFiles: inputs.picked }),
  })

  function submit() {
    const isSameContext = rememberContext()
    void run(
      async () => {
        const { item } = unlinked ? { item: unlinked } : await extendedApi.createWorkItem(request())
        if (!attachCardId || !isSameContext()) return item
        setUnlinked(item)
        return (await extendedApi.setWorkItemLink(item.id, { kind: 'card', id: attachCardId })).item
      },
      (item) => {
        setCreated(item)
        onCreated?.(item)
      },
    )
  }

  const plainTitle = t(source?.type === 'message' ? 'wi.createFromMessage' : 'wi.createTitle')
  const frame = {
    title: presetAssignee ? t('assign.title', { name: presetAssignee.name }) : plainTitle,
    width: 560,
    onClose,
  }
  if (created) return <Outcome key="outcome" item={created} {...frame} />
  if (requireCard && !place.loading && place.boards.length === 0)
    return (
      <ModalDialog {...frame}>
        <NoBoards place={place} text={t('assign.noBoards')} />
      </ModalDialog>
    )

  const isReady = values.title.trim() && !inputs.uploading.busy && !(values.makeCard && place.loading && !place.boardId)
  const footer = (
    <>
      <Button disabled={held} onClick={onClose}>
        {t('common.cancel')}
      </Button>
      <Button type="submit" form={formId} variant="primary" busy={busy} disabled={!isReady}>
        {busy ? t('wi.submitting') : t(unlinked ? 'common.retry' : presetAssignee ? 'assign.submit' : 'wi.submit')}
      </Button>
    </>
  )
  const priorities = [
    { value: '' as const, label: t('wi.noPriority') },
    ...WORK_ITEM_PRIORITIES.map((value) => ({ value, label: t(`wi.priority.${value}`) })),
  ]
  return (
    <ModalDialog {...frame} held={held} footer={footer}>
      <form id={formId} className="contents" onSubmit={submitting(submit)}>
        <fieldset className="contents" disabled={Boolean(unlinked)}>
          {source?.excerpt && (
            <InfoNote>
              {t('wi.source')}: {source.excerpt}
            </InfoNote>
          )}
          <FormField label={t('wi.title')}>
            <Input
              data-autofocus
              maxLength={WORK_ITEM_TITLE_MAX}
              value={values.title}
              onChange={({ target }) => set({ title: target.value })}
            />
          </FormField>
          <FormField label={t('wi.description')}>
            <TextArea
              rows={3}
              maxLength={WORK_ITEM_DESCRIPTION_MAX}
              value={values.description}
              onChange={({ target }) => set({ description: target.value })}
            />
          </FormField>
          <WorkItemInputsPicker inputs={inputs} />
          <div className="grid grid-cols-[repeat(auto-fit,minmax(140px,1fr))] gap-3">
            {!presetAssignee && (
              <FormField label={t('wi.owner')}>
                <Select
                  value={values.ownerId}
                  options={optionsOf(t('wi.noOwner'), people)}
                  onValueChange={(ownerId) => set({ ownerId })}
                />
              </FormField>
            )}
            <FormField label={t('wi.project')}>
              <Select
                value={values.projectId}
                options={optionsOf(t('wi.noProject'), projects)}
                onValueChange={(projectId) => set({ projectId })}
              />
            </FormField>
            <FormField label={t('wi.priority')}>
              <Select value={values.priority} options={priorities} onValueChange={(priority) => set({ priority })} />
            </FormField>
          </div>
          {!attachCardId && !requireCard && (
            <Checkbox
              label={t('wi.makeCard')}
              checked={values.makeCard}
              onCheckedChange={(makeCard) => set({ makeCard })}
            />
          )}
          {values.makeCard && <CardPlaceFields place={place} />}
          {values.makeCard && !requireCard && <p className="kv-hint">{t('wi.makeCardHint')}</p>}
        </fieldset>
        {unlinked && error && <InfoNote>{t('wi.created')}</InfoNote>}
        {error && <FieldError>{error}</FieldError>}
      </form>
    </ModalDialog>
  )
}

function Outcome({ item: { card, owner }, title, onClose }: { item: WorkItem; title: string; onClose(): void }) {
  const t = useTranslate()
  const withCard =
    owner?.kind === 'agent'
      ? t('assign.done', { name: owner.name })
      : t('wi.createdWithCard', { board: card?.boardTitle ?? '' })
  function openCard() {
    onClose()
    if (card) openBoardCard(card.boardId, card.cardId)
  }
  const footer = (
    <>
      <Button onClick={onClose}>{t('common.close')}</Button>
      {card && (
        <Button data-autofocus variant="primary" onClick={openCard}>
          {t('wi.openCard')}
        </Button>
      )}
    </>
  )
  return (
    <ModalDialog title={title} footer={footer} onClose={onClose}>
      <p role="status">{card ? withCard : t('wi.created')}</p>
    </ModalDialog>
  )
}
