import { useBaseTranslate } from '@/core/i18n'
import { modelCatalogTrust } from '@/core/rules/employees/engines'
import { dotted } from '@/core/rules/lists'
import { lookUp } from '@/core/rules/values'
import { Combobox } from '@/ui/forms/combobox'
import { Input } from '@/ui/forms/input'
import type { SelectOption } from '@/ui/forms/option-list'
import { Select } from '@/ui/forms/select'
import { Toggle } from '@/ui/forms/toggle'
import { AgentField } from './agent-field'
import { type EditorValues, NO_MODELS, type RuntimeView } from './editor-state'

export interface RuntimeFieldsProps {
  values: EditorValues
  view: RuntimeView
  onChange(patch: Partial<EditorValues>): void
}

const MODEL_FIELDS = {
  model: {
    size: 'big',
    reported: 'defaultModel',
    label: 'agent.modelLabelByoa',
    hint: 'agent.modelHintByoaCatalog',
    follow: 'agent.followEngineDefault',
  },
  fastModel: {
    size: 'small',
    reported: 'defaultFastModel',
    label: 'agent.fastLabelByoa',
    hint: 'agent.fastHintByoaCatalog',
    follow: 'agent.followSmallBrainDefault',
  },
} as const
const TRUST_NOTES = { guessed: 'agent.modelCatalogGuessed', unverified: 'agent.modelCatalogUnverified' } as const

function ModelField({
  field,
  values,
  view: { catalog, defaults },
  onChange,
}: RuntimeFieldsProps & { field: keyof typeof MODEL_FIELDS }) {
  const t = useBaseTranslate()
  const { size, reported, label, hint, follow } = MODEL_FIELDS[field]
  const trust = modelCatalogTrust(catalog)
  const trusted = trust === 'reported' ? catalog : undefined
  const note = catalog?.stale ? 'agent.modelCatalogStale' : lookUp(TRUST_NOTES, trust)
  const local = trusted?.[reported]
  const options = [
    {
      value: '',
      label: t(follow),
      hint: defaults?.[field] || (local && t('agent.modelLocalDefault', { model: local })),
    },
    ...(trusted?.models ?? []).map(({ id, label, recommendedFor }) => ({
      value: id,
      label,
      hint: dotted(id !== label && id, recommendedFor?.includes(size) && t('agent.recommended')),
    })),
  ]
  return (
    <AgentField label={t(label)} hint={note ? `${t(hint)} ${t(note)}` : t(hint)}>
      <Combobox
        value={values[field]}
        options={options}
        searchPlaceholder={t('agent.searchModels')}
        allowCustom={catalog?.supportsCustom !== false}
        customLabel={(model) => t('agent.useCustomModel', { model })}
        onValueChange={(model) => onChange({ [field]: model })}
      />
    </AgentField>
  )
}

function ProviderField({ values: { profile }, view: { profiles }, onChange }: RuntimeFieldsProps) {
  const t = useBaseTranslate()
  const options: SelectOption[] = [
    { value: '', label: t('agent.providerDefault') },
    ...profiles.map(({ id, label }) => ({ value: id, label })),
  ]
  if (!options.some(({ value }) => value === profile))
    options.push({ value: profile, label: t('agent.providerMissing', { id: profile }), disabled: true })
  return (
    <AgentField label={t('agent.providerLabel')} hint={t('agent.providerHint')}>
      <Select
        value={profile}
        options={options}
        onValueChange={(picked) =>
          onChange({ profile: picked, ...NO_MODELS, ...(picked && { engineChoice: 'claude' }) })
        }
      />
    </AgentField>
  )
}

export function ModelFields(props: RuntimeFieldsProps) {
  const t = useBaseTranslate()
  const { values, view, onChange } = props
  const { engine, catalog, fastModeAvailable: available } = view
  if (!view.paired) {
    return (
      <AgentField label={t('agent.modelLabel')} hint={t('agent.modelHintCloud')}>
        <Input
          className="font-mono"
          spellCheck={false}
          placeholder={t('agent.defaultPh')}
          value={values.model}
          onChange={(event) => onChange({ model: event.target.value })}
        />
      </AgentField>
    )
  }
  const [offered, missing] =
    engine === 'claude'
      ? (['agent.nativeFastModeClaudeHint', 'agent.nativeFastModeClaudeUnsupported'] as const)
      : (['agent.nativeFastModeCodexHint', 'agent.nativeFastModeUnsupported'] as const)
  return (
    <>
      {engine === 'claude' && (view.profiles.length > 0 || values.profile) && <ProviderField {...props} />}
      <ModelField field="model" {...props} />
      {view.showsFastMode && (
        <Toggle
          label={t('agent.nativeFastModeLabel')}
          description={t(available ? offered : missing)}
          checked={available && values.fastMode}
          disabled={!available}
          onCheckedChange={(fastMode) => onChange({ fastMode })}
        />
      )}
      {(!catalog || catalog.fastModelScope === 'agent') && <ModelField field="fastModel" {...props} />}
    </>
  )
}
