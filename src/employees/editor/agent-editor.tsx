import { useEffect, useState } from 'react'
import type { Participant } from '@/core/chat/participant'
import { failureText } from '@/core/format/failures'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { newClientRequestId } from '@/core/request-key'
import { engineLabel, isManagedProfile } from '@/core/rules/employees/engines'
import { AVATAR_COLORS, isConfigLocked, MAX_BIO_CHARS, MAX_STYLE_CHARS } from '@/core/rules/employees/hiring'
import { useSession } from '@/core/session/session'
import type { Slots } from '@/core/slots'
import { useComputers } from '@/core/stores/computers'
import { useFeatureFlag } from '@/core/stores/features'
import { useParticipants } from '@/core/stores/participants'
import { AvatarFace } from '@/ui/avatars/avatar-face'
import { cssVars } from '@/ui/css-vars'
import { FieldGroup } from '@/ui/forms/form-field'
import { Input, TextArea } from '@/ui/forms/input'
import { useRecordForm } from '@/ui/forms/use-record-form'
import { InfoNote } from '@/ui/info-note'
import { useRequest } from '@/ui/use-request'
import { AgentField, FormDialog } from './agent-field'
import { ComputerFields } from './computer-fields'
import {
  agentSaveErrorKey,
  type EditorValues,
  EnginePinRejected,
  initialValues,
  newestOf,
  RUNTIME_FIELDS,
  runtimeView,
  saveAgentEditor,
} from './editor-state'
import { ModelFields } from './model-fields'
import { PortraitButton } from './portrait-button'

export function AgentEditor({ agent, onClose, onSaved }: Required<Slots['AgentEditorDialog']>) {
  const t = useBaseTranslate()
  const product = useTranslate()
  const { values, change, over, readNewest } = useRecordForm(agent, initialValues, RUNTIME_FIELDS)
  const [requestId] = useState(newClientRequestId)
  const computers = Object.values(useComputers(({ byId }) => byId))
  const free = useSession(
    ({ companies, activeCompanyId }) => companies.find(({ id }) => id === activeCompanyId)?.tier === 'free',
  )
  const fastModeFlag = useFeatureFlag('kovra_native_fast_mode')
  const viewOf = (values: EditorValues, agent: Participant | null) =>
    runtimeView(values, { agent, computers, free, fastModeFlag })
  const view = viewOf(values, agent)
  const avatarUrl = useParticipants(({ byId }) => byId[agent?.id ?? '']?.avatarUrl)
  const action = useRequest((error) =>
    error instanceof EnginePinRejected
      ? t('agent.enginePinRejected', { engine: engineLabel(error.engine) })
      : failureText(product, error, agentSaveErrorKey),
  )
  useEffect(() => void useComputers.getState().refresh(), [])

  /** A model is chosen for the engine that is shown. One that a colleague has chosen meanwhile may not know it. */
  const changeModel = (changes: Partial<EditorValues>) =>
    change(view.paired ? { engineChoice: view.engineChoice, ...changes } : changes)

  const text = (field: 'name' | 'role' | 'systemPrompt' | 'bio') => ({
    value: values[field],
    onChange: (event: { target: { value: string } }) => change({ [field]: event.target.value }),
  })
  const fixed = isConfigLocked(agent)
  const name = values.name.trim()
  const [initial = '?'] = (name || agent?.id || '').toUpperCase()
  const face = {
    id: agent?.id ?? '',
    kind: 'agent',
    name: name || (agent?.name ?? ''),
    initial,
    avatarBg: values.avatarBg,
    avatarUrl,
  } as const
  const dropped = !isManagedProfile(values.profile)

  async function save() {
    const newest = agent && (await readNewest(() => newestOf(agent), 'systemPrompt', 'bio'))
    const merged = over(newest)
    await saveAgentEditor(newest, merged, viewOf(merged, newest), requestId)
    onSaved()
  }

  return (
    <FormDialog
      width={560}
      title={agent ? t('agent.editAgent', { name: agent.name }) : t('agent.newAgent')}
      subtitle={t(agent ? 'agent.editSubtitle' : 'agent.newSubtitle')}
      action={action}
      submitLabel={t(action.busy ? 'agent.saving' : agent ? 'agent.saveChanges' : 'agent.createAgent')}
      canSubmit={Boolean(name && (fixed || values.systemPrompt.trim()))}
      onSubmit={save}
      onDone={onClose}
      onClose={onClose}
    >
      {fixed && <InfoNote>{product('emp.lockedNotice')}</InfoNote>}
      <div className="flex items-center gap-4">
        <AvatarFace p={face} size={48} />
        <div className="flex-1">
          <AgentField label={t('agent.nameLabel')} hint={t('agent.nameHint')}>
            <Input data-autofocus maxLength={60} placeholder={t('agent.namePh')} {...text('name')} />
          </AgentField>
        </div>
      </div>
      <AgentField label={t('agent.roleLabel')} hint={t('agent.roleHint')} locked={fixed}>
        <Input maxLength={60} disabled={fixed} placeholder={t('agent.rolePh')} {...text('role')} />
      </AgentField>
      <AgentField label={t('agent.styleLabel')} hint={t('agent.styleHint')} locked={fixed}>
        <TextArea
          rows={5}
          maxLength={MAX_STYLE_CHARS}
          disabled={fixed}
          placeholder={t('agent.stylePh')}
          {...text('systemPrompt')}
        />
      </AgentField>
      <AgentField label={t('agent.bioLabel')} hint={t('agent.bioHint')}>
        <TextArea rows={2} maxLength={MAX_BIO_CHARS} placeholder={t('agent.bioPh')} {...text('bio')} />
      </AgentField>
      {!view.locked && isManagedProfile(agent?.providerProfile) && <ManagedProfileNotice dropped={dropped} />}
      {!view.locked && <ModelFields values={values} view={view} onChange={changeModel} />}
      <ComputerFields agent={agent} values={values} view={view} onChange={change} />
      <FieldGroup label={t('agent.avatarColorLabel')} hint={t('agent.avatarColorHint')}>
        <div className="kv-staff-colours">
          {AVATAR_COLORS.map((colour) => (
            <input
              key={colour}
              type="radio"
              name="avatar-colour"
              aria-label={colour}
              style={cssVars({ c: colour })}
              checked={colour === values.avatarBg}
              onChange={() => change({ avatarBg: colour })}
            />
          ))}
        </div>
      </FieldGroup>
      <FieldGroup
        label={t('agent.aiPortraitLabel')}
        hint={t(agent ? 'agent.aiPortraitHintEdit' : 'agent.aiPortraitHintNew')}
      >
        <div className="flex items-center gap-4">
          <AvatarFace p={face} size={88} />
          {agent && <PortraitButton face={face} label={product('avatar.change')} />}
        </div>
      </FieldGroup>
    </FormDialog>
  )
}

function ManagedProfileNotice({ dropped }: { dropped: boolean }) {
  const t = useTranslate()
  return (
    <InfoNote role="status" tone={dropped ? 'warn' : 'quiet'}>
      <b>{t('agentEditor.managedTitle')}</b>
      {t(dropped ? 'agentEditor.managedDropped' : 'agentEditor.managedBody')}
    </InfoNote>
  )
}
