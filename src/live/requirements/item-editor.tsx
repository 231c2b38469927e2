import type { KeyboardEvent, ReactNode } from 'react'
import type { RequirementField, RequirementFields } from '@/core/api/live/requirements'
import { useTranslate } from '@/core/i18n'
import { blockFieldKeys, fieldLimit, saysSomething } from '@/core/rules/live/requirements'
import { Button } from '@/ui/button'
import { FormField } from '@/ui/forms/form-field'
import { Input, TextArea } from '@/ui/forms/input'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { reveal } from '@/ui/reveal'
import { focusAtEnd, handleEditorKey } from '../editor-keys'

const isMultiline = (field: RequirementField) => field === 'text' || field === 'then' || field === 'question'

interface EditorProps {
  block: string
  fields: RequirementFields
  busy: boolean
  hint?: ReactNode
  onChange(fields: RequirementFields): void
  onSave(): void
  onCancel(): void
}

export function RequirementItemEditor({ block, fields, busy, hint, onChange, onSave, onCancel }: EditorProps) {
  const t = useTranslate()
  const keys = blockFieldKeys(block)
  const canSave = !busy && saysSomething(fields)
  useEscapeToClose(onCancel)

  return (
    <div ref={reveal} className="kv-req-editor">
      {hint}
      {keys.map((field, index) => {
        const control = {
          ref: index === 0 ? focusAtEnd : undefined,
          value: fields[field] ?? '',
          maxLength: fieldLimit(field),
          onChange: ({ target }: { target: { value: string } }) => onChange({ ...fields, [field]: target.value }),
          onKeyDown: (event: KeyboardEvent) =>
            handleEditorKey(event, isMultiline(field), { save: () => canSave && onSave(), cancel: onCancel }),
        }
        return (
          <FormField key={field} label={t(`live.req.p.field.${field}`)}>
            {isMultiline(field) ? <TextArea rows={2} {...control} /> : <Input {...control} />}
          </FormField>
        )
      })}
      <div className="kv-actions">
        <small className="kv-row-meta">
          {t(keys.some(isMultiline) ? 'live.req.p.keysMulti' : 'live.req.p.keysSingle')}
        </small>
        <Button size="small" onClick={onCancel}>
          {t('common.cancel')}
        </Button>
        <Button size="small" variant="primary" busy={busy} disabled={!canSave} onClick={onSave}>
          {t('live.req.p.save')}
        </Button>
      </div>
    </div>
  )
}
