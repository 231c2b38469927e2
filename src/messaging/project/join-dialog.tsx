import { useState } from 'react'
import type { Named } from '@/core/api/common'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { Button } from '@/ui/button'
import { FieldError, FormField } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { IconFolder, IconPlus } from '@/ui/icons'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { EmptyState } from '@/ui/states'
import { useRequest } from '@/ui/use-request'
import { addMember } from '../groups/add-member'
import { CreateGroupDialog } from '../groups/create-group-dialog'

/** An active project and one of its groups: the first of each until the person chooses. `null` is "not loaded". */
function useProjectGroupChoice() {
  const [chosenProjectId, chooseProject] = useState<string>()
  const [chosenGroupId, chooseGroup] = useState<string>()
  const active = useResource('active-projects', () => extendedApi.projects('active'))
  const projects = active.data?.rows.map(({ project }) => project) ?? null
  const projectId = chosenProjectId ?? projects?.[0]?.id ?? ''
  const overview = useResource(projectId || null, () => extendedApi.projectOverview(projectId))
  const groups = overview.data?.conversations.filter(({ kind, archivedAt }) => kind === 'group' && !archivedAt) ?? null
  const groupId = (groups?.find(({ id }) => id === chosenGroupId) ?? groups?.[0])?.id ?? ''
  return { projects, projectId, chooseProject, groups, groupId, chooseGroup, loadError: active.error ?? overview.error }
}

/** Adds a digital employee to a chat of a project, or starts the project's first chat with it. */
export function JoinDialog({ agent, onClose, onDone }: { agent: Named; onClose(): void; onDone?(): void }) {
  const t = useTranslate()
  const { projects, projectId, chooseProject, groups, groupId, chooseGroup, loadError } = useProjectGroupChoice()
  const { busy, error, run } = useRequest()
  const [success, setSuccess] = useState('')
  const [creating, setCreating] = useState(false)
  const { name } = agent
  const dialog = { title: t('join.title', { name }), width: 440, onClose }

  if (creating)
    return <CreateGroupDialog initialProjectId={projectId} initialPickedIds={[agent.id]} onClose={onClose} />
  if (projects?.length === 0) {
    return (
      <ModalDialog {...dialog}>
        <EmptyState icon={<IconFolder />}>{t('join.noProjects')}</EmptyState>
      </ModalDialog>
    )
  }

  const choosing = (choose: (id: string) => void) => (id: string) => {
    choose(id)
    setSuccess('')
  }

  async function join() {
    const { alreadyIn } = await addMember(groupId, agent.id)
    setSuccess(t(alreadyIn ? 'join.already' : 'join.done', { name }))
    onDone?.()
  }

  const footer = (
    <>
      <Button onClick={onClose}>{t('common.close')}</Button>
      <Button variant="primary" busy={busy} disabled={!groupId} onClick={() => run(join)}>
        {t('join.submit')}
      </Button>
    </>
  )

  return (
    <ModalDialog {...dialog} footer={footer}>
      <FormField label={t('join.project')}>
        <Select
          value={projectId}
          options={(projects ?? []).map(({ id, name }) => ({ value: id, label: name }))}
          disabled={!projects || busy}
          onValueChange={choosing(chooseProject)}
        />
      </FormField>
      {groups?.length === 0 ? (
        <div className="kv-note grid justify-items-start gap-2">
          {t('join.noConversations', { name })}
          <Button size="small" icon={<IconPlus />} onClick={() => setCreating(true)}>
            {t('join.newConversation')}
          </Button>
        </div>
      ) : (
        <FormField label={t('join.conversation')}>
          <Select
            value={groupId}
            options={(groups ?? []).map(({ id, title }) => ({ value: id, label: title }))}
            disabled={!groups || busy}
            onValueChange={choosing(chooseGroup)}
          />
        </FormField>
      )}
      {success && (
        <p role="status" className="kv-text-green">
          {success}
        </p>
      )}
      {(error ?? loadError) && <FieldError>{error ?? loadError}</FieldError>}
    </ModalDialog>
  )
}
