import { useState } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { FieldError, FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'

interface DeleteWorkspaceSectionProps {
  name: string
  isOnlyOne: boolean
  deleting: boolean
  error: string | null
  onDelete(confirmation: string): void
}

export function DeleteWorkspaceSection({ name, isOnlyOne, deleting, error, onDelete }: DeleteWorkspaceSectionProps) {
  const t = useBaseTranslate()
  const [typed, setTyped] = useState('')
  return (
    <section className="kv-workspace-section">
      <div>
        <h3 className="kv-card-title kv-text-red">{t('workspace.dangerTitle')}</h3>
        <p className="kv-row-meta">{t(isOnlyOne ? 'workspace.onlyWorkspace' : 'workspace.deleteHelp')}</p>
      </div>
      <div className="flex flex-wrap items-end gap-2">
        <FormField label={t('workspace.typeName', { name })} className="min-w-0 grow basis-56">
          <Input
            data-kept
            autoComplete="off"
            autoCapitalize="off"
            spellCheck={false}
            disabled={deleting || isOnlyOne}
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
          />
        </FormField>
        <Button
          variant="danger"
          className="h-10"
          disabled={typed !== name || isOnlyOne}
          busy={deleting}
          onClick={() => onDelete(typed)}
        >
          {t(deleting ? 'workspace.deleting' : 'workspace.deleteBtn')}
        </Button>
      </div>
      {error && <FieldError>{error}</FieldError>}
    </section>
  )
}
