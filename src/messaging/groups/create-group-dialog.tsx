import { useId, useState } from 'react'
import { api } from '@/core/api'
import type { Participant } from '@/core/chat/participant'
import { cutText } from '@/core/format/excerpts'
import { useBaseTranslate, useLocaleCode } from '@/core/i18n'
import { openConversation } from '@/core/navigation/openers'
import { useUserId } from '@/core/session/session'
import { useConversations } from '@/core/stores/conversations'
import { useParticipants } from '@/core/stores/participants'
import { useUsableAgentFilter } from '@/core/stores/usable-agents'
import { Button } from '@/ui/button'
import { FieldError, FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { useRequest } from '@/ui/use-request'
import { defaultGroupTitle, groupCandidates } from './new-group'
import { MembersField, OptionalLabel, ProjectField } from './new-group-fields'

const TITLE_MAX_LENGTH = 80

function useCandidates(presetIds: string[]): Participant[] {
  const userId = useUserId()
  const isUsable = useUsableAgentFilter()
  const everyone = Object.values(useParticipants((participants) => participants.byId))
  const isOffered = (each: Participant) => each.id !== userId && (isUsable(each) || presetIds.includes(each.id))
  return groupCandidates(everyone, isOffered, useLocaleCode())
}

interface CreateGroupDialogProps {
  initialPickedIds?: string[]
  initialProjectId?: string
  onClose(): void
}

export function CreateGroupDialog({ initialPickedIds = [], initialProjectId = '', onClose }: CreateGroupDialogProps) {
  const t = useBaseTranslate()
  const formId = useId()
  const candidates = useCandidates(initialPickedIds)
  const { busy, held, error, run } = useRequest()
  const [typedTitle, setTypedTitle] = useState('')
  const [projectId, setProjectId] = useState(initialProjectId)
  const [members, setMembers] = useState(initialPickedIds)
  const names = candidates.filter(({ id }) => members.includes(id)).map(({ name }) => name)
  const defaultTitle = cutText(defaultGroupTitle(names, t), TITLE_MAX_LENGTH)

  function create() {
    const title = typedTitle.trim() || defaultTitle
    void run(
      async () => {
        if (members.length === 0) throw new Error(t('group.pickOne'))
        if (!title) throw new Error(t('group.addTitle'))
        const group = await api.createGroup({ title, members, projectId: projectId || null })
        await useConversations.getState().reload()
        return group
      },
      ({ id }) => {
        openConversation(id)
        onClose()
      },
    )
  }

  const createLabel = members.length ? t('group.createBtnWithCount', { n: members.length + 1 }) : t('group.createBtn')
  const footer = (
    <>
      <Button disabled={held} onClick={onClose}>
        {t('group.cancelBtn')}
      </Button>
      <Button type="submit" form={formId} variant="primary" busy={busy} disabled={members.length === 0}>
        {busy ? t('group.creatingBtn') : createLabel}
      </Button>
    </>
  )

  return (
    <ModalDialog title={t('group.title')} subtitle={t('group.intro')} held={held} onClose={onClose} footer={footer}>
      <form
        id={formId}
        className="contents"
        data-unsaved={members.length > initialPickedIds.length || undefined}
        onSubmit={submitting(create)}
      >
        <FormField
          label={<OptionalLabel text={t('group.fieldTitle')} />}
          hint={
            <span className="kv-cut">
              {defaultTitle ? t('group.leaveBlankTo', { title: defaultTitle }) : t('group.whatIsAbout')}
            </span>
          }
        >
          <Input
            data-autofocus
            value={typedTitle}
            maxLength={TITLE_MAX_LENGTH}
            placeholder={defaultTitle || t('group.titlePh')}
            onChange={(event) => setTypedTitle(event.target.value)}
          />
        </FormField>
        <ProjectField projectId={projectId} onChange={setProjectId} />
        <MembersField candidates={candidates} pickedIds={members} onChange={setMembers} />
        {error && <FieldError>{error}</FieldError>}
      </form>
    </ModalDialog>
  )
}
