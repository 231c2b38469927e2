import type { ChangeEvent } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { ProjectWorkspace } from '@/core/api/work/projects'
import { useTranslate } from '@/core/i18n'
import { trimmedOrNull } from '@/core/rules/values'
import { WORKSPACE_LIMITS, WORKSPACE_PROVIDERS } from '@/core/rules/work/projects'
import { Button } from '@/ui/button'
import { FieldError, FormField } from '@/ui/forms/form-field'
import { Input, TextArea } from '@/ui/forms/input'
import { Select } from '@/ui/forms/select'
import { Checkbox } from '@/ui/forms/toggle'
import { useRecordForm } from '@/ui/forms/use-record-form'
import { InfoNote } from '@/ui/info-note'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { useRequest } from '@/ui/use-request'

const UNSET: ProjectWorkspace = {
  localPath: null,
  defaultProvider: null,
  defaultModel: null,
  reviewProvider: null,
  worktreeEnabled: true,
  notes: null,
}

interface ProjectWorkspaceDialogProps {
  projectId: string
  initial: ProjectWorkspace | null
  canEdit: boolean
  onClose(): void
  onSaved(): void
}

export function ProjectWorkspaceDialog({ projectId, initial, canEdit, onClose, onSaved }: ProjectWorkspaceDialogProps) {
  const t = useTranslate()
  const { values, change, over, readNewest } = useRecordForm(initial, (workspace) => ({ ...UNSET, ...workspace }))
  const { busy, held, error, run } = useRequest()
  const text = (name: keyof typeof WORKSPACE_LIMITS) => ({
    value: values[name] ?? '',
    maxLength: WORKSPACE_LIMITS[name],
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      change({ [name]: target.value || null }),
  })
  const provider = (name: 'defaultProvider' | 'reviewProvider') => ({
    value: values[name] ?? '',
    options: [
      { value: '', label: t('proj.workspaceProviderAuto') },
      ...Object.entries(WORKSPACE_PROVIDERS).map(([value, label]) => ({ value, label })),
    ],
    onValueChange: (value: string) => change({ [name]: value || null }),
  })

  async function save() {
    const read = async () => (await extendedApi.projectWorkspace(projectId)).workspace
    const merged = over(await readNewest(read, 'notes'))
    await extendedApi.setProjectWorkspace(projectId, {
      ...merged,
      localPath: trimmedOrNull(merged.localPath),
      defaultModel: trimmedOrNull(merged.defaultModel),
      notes: trimmedOrNull(merged.notes),
    })
    onSaved()
  }
  const footer = (
    <>
      <Button disabled={held} onClick={onClose}>
        {t('common.close')}
      </Button>
      {canEdit && (
        <Button variant="primary" busy={busy} onClick={() => run(save, onClose)}>
          {t(busy ? 'proj.workspaceSaving' : 'proj.workspaceSave')}
        </Button>
      )}
    </>
  )

  return (
    <ModalDialog
      title={t('proj.workspace')}
      subtitle={t('proj.workspaceHint')}
      width={540}
      held={held}
      footer={footer}
      onClose={onClose}
    >
      <fieldset className="contents" disabled={!canEdit || busy}>
        <FormField label={t('proj.workspacePath')}>
          <Input className="kv-mono" placeholder={t('proj.workspacePathPlaceholder')} {...text('localPath')} />
        </FormField>
        <div className="grid grid-cols-2 gap-3">
          <FormField label={t('proj.workspaceProvider')}>
            <Select {...provider('defaultProvider')} />
          </FormField>
          <FormField label={t('proj.workspaceReview')}>
            <Select {...provider('reviewProvider')} />
          </FormField>
        </div>
        <FormField label={t('proj.workspaceModel')}>
          <Input placeholder={t('proj.workspaceModelPlaceholder')} {...text('defaultModel')} />
        </FormField>
        <Checkbox
          label={t('proj.workspaceWorktree')}
          checked={values.worktreeEnabled}
          onCheckedChange={(worktreeEnabled) => change({ worktreeEnabled })}
        />
        <FormField label={t('proj.workspaceNotes')}>
          <TextArea rows={4} placeholder={t('proj.workspaceNotesPlaceholder')} {...text('notes')} />
        </FormField>
      </fieldset>
      {!canEdit && <InfoNote>{t('proj.workspaceReadonly')}</InfoNote>}
      {error && <FieldError>{error}</FieldError>}
    </ModalDialog>
  )
}
