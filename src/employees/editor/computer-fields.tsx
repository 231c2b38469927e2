import { api } from '@/core/api'
import type { ComputerKind } from '@/core/api/computers/computers'
import type { Participant } from '@/core/chat/participant'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { buildAgentCommand } from '@/core/rules/computers/pairing'
import { engineLabel, INHERIT_ENGINE } from '@/core/rules/employees/engines'
import { canMoveLockedAgent } from '@/core/rules/employees/hiring'
import { type Computer, computerNameOrKind, isComputerOn } from '@/core/stores/computers'
import { SERVER_ORIGIN } from '@/core/transport/origin'
import { Button } from '@/ui/button'
import { Select } from '@/ui/forms/select'
import { useCopy } from '@/ui/use-copy'
import { Failure } from '../parts'
import { AgentField } from './agent-field'
import { choosingComputer, NO_MODELS } from './editor-state'
import type { RuntimeFieldsProps } from './model-fields'

const COPIED_MS = 1600

const isAway = ({ kind, status }: Computer) => kind !== 'cloud' && !isComputerOn(status)

export function ComputerFields({ agent, values, view, onChange }: RuntimeFieldsProps & { agent: Participant | null }) {
  const t = useBaseTranslate()
  const product = useTranslate()
  const { offered, computer, home, locked, paired, engineChoice } = view
  const mayMoveTo = (kind: ComputerKind) => !locked || canMoveLockedAgent(home?.kind, kind, agent?.engine)
  const options = offered.map((each) => ({
    value: each.id,
    label: isAway(each) ? `${computerNameOrKind(each)} ${t('agent.offlineSuffix')}` : computerNameOrKind(each),
    hint: computerNameOrKind({ name: '', kind: each.kind }),
    disabled: !mayMoveTo(each.kind),
  }))
  const engines = computer?.availableEngines.length ? computer.availableEngines : ['claude']
  const lockHint = product(home && home.kind !== 'local' ? 'emp.hostedLocked' : 'emp.unplacedLocked')

  function choose(id: string) {
    const target = offered.find((each) => each.id === id)
    if (target && target !== computer) onChange(choosingComputer(target, values, view))
  }

  return (
    <>
      <AgentField label={t('agent.runsOnLabel')} hint={mayMoveTo('local') ? t('agent.runsOnHint') : lockHint}>
        <Select value={view.computerId ?? ''} options={options} disabled={!mayMoveTo('local')} onValueChange={choose} />
      </AgentField>
      {!locked && paired && (
        <AgentField label={t('agent.engineLabel')} hint={t('agent.engineHint')}>
          <Select
            value={engineChoice}
            options={[
              { value: INHERIT_ENGINE, label: t('agent.engineInherit', { engine: engineLabel(engines[0] ?? '') }) },
              ...engines.map((id) => ({ value: id, label: engineLabel(id) })),
            ]}
            onValueChange={(picked) =>
              picked === engineChoice || onChange({ engineChoice: picked, profile: '', ...NO_MODELS })
            }
          />
        </AgentField>
      )}
      {computer && isAway(computer) && <Reconnect computer={computer} />}
    </>
  )
}

function Reconnect({ computer }: { computer: Computer }) {
  const t = useBaseTranslate()
  const { data, error } = useResource(`reconnect:${computer.id}`, () => api.repairComputer(computer.id), {
    refreshOnHello: false,
  })
  const command = data && buildAgentCommand({ pair: data.code, server: SERVER_ORIGIN || location.origin })
  const { copied, copy } = useCopy(command ?? '', COPIED_MS)
  return (
    <div className="kv-note kv-note-warn kv-staff-stack">
      <p>{t('agent.computerOfflineMsg', { name: computerNameOrKind(computer) })}</p>
      <Failure error={error} />
      {command ? (
        <div className="flex items-center gap-2">
          <code className="kv-staff-code flex-1">{command}</code>
          <Button size="small" onClick={copy}>
            {t(copied ? 'agent.copied' : 'agent.copyCommand')}
          </Button>
        </div>
      ) : (
        !error && <p role="status">{t('agent.generatingReconnect')}</p>
      )}
    </div>
  )
}
