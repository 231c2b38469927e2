import { useState } from 'react'
import { api } from '@/core/api'
import { extendedApi } from '@/core/api/extended'
import { failureText } from '@/core/format/failures'
import { useTranslate } from '@/core/i18n'
import { openDirectChat } from '@/core/navigation/openers'
import { newClientRequestId } from '@/core/request-key'
import { useResource } from '@/core/resource'
import { selfServeSeatsLeft } from '@/core/rules/company/seats'
import { hasSelectableComputer, selfServeComputerRefusalKey } from '@/core/rules/computers/computer-choices'
import {
  SELF_SERVE_SCENE_PRESETS,
  type SelfServeHireValues,
  selfServeHireErrorKey,
  selfServeHirePayload,
} from '@/core/rules/employees/hiring'
import { useCanChooseSelfServeComputer } from '@/core/stores/company-role'
import { useParticipants } from '@/core/stores/participants'
import { errorCode, isDefinitiveFailure } from '@/core/transport/api-error'
import { Button } from '@/ui/button'
import { FieldGroup } from '@/ui/forms/form-field'
import { useRequest } from '@/ui/use-request'
import { FormDialog } from './agent-field'
import { ComputerPicker, choiceName } from './computer-picker'
import { isJobComplete, JobFields } from './job-fields'

/** The request's id is the dialog's own and goes with every attempt, so that a retry never hires twice. */
const createSelfServeAgent = (values: SelfServeHireValues, requestId: string) =>
  api.createAgent(selfServeHirePayload(values, requestId), 'self-serve')

export function SelfServeHireDialog({ onClose }: { onClose(): void }) {
  const t = useTranslate()
  const mayChoose = useCanChooseSelfServeComputer()
  const seats = useResource('admin-seats', extendedApi.seats)
  const choices = useResource(mayChoose ? 'self-serve-computers' : null, () => extendedApi.selfServeComputers())
  const [requestId] = useState(newClientRequestId)
  const [values, setValues] = useState<SelfServeHireValues>({ name: '', role: '', systemPrompt: '' })
  const [picking, setPicking] = useState(false)
  const action = useRequest((error) => failureText(t, error, () => selfServeHireErrorKey(error)))
  const seatsLeft = seats.data && selfServeSeatsLeft(seats.data)
  const computers = choices.data?.computers ?? []
  const chosen = computers.find(({ id, selectable }) => selectable && id === values.computerId)
  // The last seat may be this very hire's, whose answer was lost: asking again finds it.
  const [unanswered, setUnanswered] = useState(false)

  async function hire() {
    try {
      const { id } = await createSelfServeAgent({ ...values, computerId: chosen?.id }, requestId)
      await useParticipants.getState().refresh()
      return id
    } catch (error) {
      setUnanswered(!isDefinitiveFailure(error))
      seats.reload()
      if (selfServeComputerRefusalKey(errorCode(error))) {
        setPicking(true)
        choices.reload()
      }
      throw error
    }
  }

  const startFrom = (scene: (typeof SELF_SERVE_SCENE_PRESETS)[number]) =>
    setValues({
      ...values,
      role: t(`ssh.scene.${scene}.role`),
      systemPrompt: t(`ssh.scene.${scene}.job`),
      name: values.name.trim() ? values.name : t('ssh.scene.name', { label: t(`ssh.scene.${scene}`) }),
    })

  return (
    <FormDialog
      title={t('ssh.title')}
      subtitle={t('ssh.intro')}
      action={action}
      submitLabel={t(action.busy ? 'ssh.hiring' : 'ssh.submit')}
      canSubmit={isJobComplete(values) && (seatsLeft !== 0 || unanswered)}
      onSubmit={hire}
      onDone={(id) => {
        onClose()
        void openDirectChat(id)
      }}
      onClose={onClose}
    >
      <FieldGroup label={t('ssh.scenes')}>
        <div className="kv-staff-line">
          {SELF_SERVE_SCENE_PRESETS.map((scene) => (
            <Button key={scene} size="small" onClick={() => startFrom(scene)}>
              {t(`ssh.scene.${scene}`)}
            </Button>
          ))}
        </div>
      </FieldGroup>
      <JobFields values={values} onChange={setValues} withRole maxDescription={8000} />
      {mayChoose && (
        <div className="kv-staff-line justify-between">
          {t('ssh.computer.summary', { name: chosen ? choiceName(chosen) : t('ssh.computer.auto') })}
          {hasSelectableComputer(computers) && (
            <Button size="small" variant="ghost" aria-expanded={picking} onClick={() => setPicking(!picking)}>
              {t(picking ? 'ssh.computer.collapse' : 'ssh.computer.expand')}
            </Button>
          )}
        </div>
      )}
      {picking && hasSelectableComputer(computers) && (
        <ComputerPicker
          auto
          name="ssh-computer"
          computers={computers}
          value={chosen?.id ?? ''}
          disabled={action.busy}
          onChange={(computerId) => setValues({ ...values, computerId })}
        />
      )}
      {seatsLeft !== null && (
        <p role="status" className={seatsLeft ? 'kv-hint' : 'kv-error'}>
          {seatsLeft ? t('ssh.seatsLeft', { n: seatsLeft }) : t('ssh.seatsFull')}
        </p>
      )}
    </FormDialog>
  )
}
