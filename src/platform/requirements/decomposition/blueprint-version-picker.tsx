import { useState } from 'react'
import type { RoleTemplateLink } from '@/core/api/platform/requirements'
import type { BlueprintVersion } from '@/core/api/platform/templates'
import { groupBy } from '@/core/rules/lists'
import { Select } from '@/ui/forms/select'
import { bracketed } from '../../shared/labels'

interface BlueprintVersionPickerProps {
  templates: BlueprintVersion[]
  link: RoleTemplateLink | null
  disabled: boolean
  onChange(link: { blueprintId: string; version: number } | null): void
}

const versionOption = ({ version, status }: BlueprintVersion) => ({
  value: String(version),
  label: `第 ${version} 版${status === 'active' ? '' : bracketed(status === 'draft' ? '草稿' : status)}`,
})

/** Another template is linked only once one of its versions is picked. */
export function BlueprintVersionPicker({ templates, link, disabled, onChange }: BlueprintVersionPickerProps) {
  const linkedId = link?.id ?? ''
  const [choice, setChoice] = useState({ id: linkedId, linkedId })
  if (choice.linkedId !== linkedId) setChoice({ id: linkedId, linkedId })
  const chosen = choice.id
  const byId = groupBy(templates, ({ id }) => id)
  const linked = chosen === link?.id ? String(link.version) : ''

  return (
    <>
      <Select
        ariaLabel="模板"
        inputSize="sm"
        disabled={disabled}
        value={chosen}
        options={[
          { value: '', label: '不关联' },
          ...[...byId].map(([id, [first]]) => ({ value: id, label: `${first?.name ?? id}（${id}）` })),
        ]}
        onValueChange={(id) => (link && !id ? onChange(null) : setChoice({ id, linkedId }))}
      />
      {chosen && (
        <Select
          ariaLabel="模板版本"
          inputSize="sm"
          disabled={disabled}
          value={linked}
          options={[{ value: '', label: '选版本…' }, ...(byId.get(chosen) ?? []).map(versionOption)]}
          onValueChange={(version) =>
            version && version !== linked && onChange({ blueprintId: chosen, version: Number(version) })
          }
        />
      )}
    </>
  )
}
