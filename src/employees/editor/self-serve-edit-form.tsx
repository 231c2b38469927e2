import { api } from '@/core/api'
import type { Participant } from '@/core/chat/participant'
import { useTranslate } from '@/core/i18n'
import type { SelfServeHireValues } from '@/core/rules/employees/hiring'
import { PersonAvatar, useLiveParticipant } from '@/ui/avatars/person-avatar'
import { useRecordForm } from '@/ui/forms/use-record-form'
import { useRequest } from '@/ui/use-request'
import { FormDialog } from './agent-field'
import { newestOf } from './editor-state'
import { isJobComplete, JobFields } from './job-fields'
import { PortraitButton } from './portrait-button'

const jobOf = (agent: Participant): SelfServeHireValues => ({
  name: agent.name,
  role: agent.role ?? '',
  systemPrompt: agent.jobDescription ?? agent.systemPrompt ?? '',
})

export function SelfServeEditForm({
  agent,
  onClose,
  onSaved,
}: {
  agent: Participant
  onClose(): void
  onSaved(): void
}) {
  const t = useTranslate()
  const live = useLiveParticipant(agent)
  const { values, change, over, readNewest } = useRecordForm(agent, jobOf)
  const action = useRequest()

  async function save() {
    const { name, role, systemPrompt } = over(await readNewest(() => newestOf(agent), 'systemPrompt'))
    const description = systemPrompt.trim()
    const job = agent.generalBase ? { role: role.trim(), jobDescription: description } : { systemPrompt: description }
    await api.updateAgent(agent.id, { name: name.trim(), ...job })
    onSaved()
  }

  return (
    <FormDialog
      title={t('ssh.editTitle', { name: agent.name })}
      action={action}
      submitLabel={t('ssh.save')}
      canSubmit={isJobComplete(values)}
      onSubmit={save}
      onDone={onClose}
      onClose={onClose}
    >
      <div className="flex items-center gap-4">
        <PersonAvatar person={agent} size={56} showStatus={false} />
        <PortraitButton face={{ ...live, name: values.name.trim() || agent.name }} label={t('ssh.avatar')} />
      </div>
      <JobFields values={values} onChange={change} withRole={agent.generalBase} maxDescription={4000} />
    </FormDialog>
  )
}
