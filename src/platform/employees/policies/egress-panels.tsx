import type { ComponentProps, ReactNode } from 'react'
import type { AgentEgress, CompanyEgress, EgressMode } from '@/core/api/employees/employee-policies'
import { translateOr } from '@/core/i18n'
import {
  EGRESS_IMPACT_KEYS,
  EGRESS_MODES,
  EGRESS_UNCOVERED_KEYS,
  egressErrorKey,
  egressModeFromChoice,
  egressModeKey,
  egressModeOrDefault,
  egressModeSubKey,
  egressReasonText,
  egressSourceKey,
  employeeEgressChoice,
  employeeEgressOptions,
} from '@/core/rules/employees/egress'
import { errorCode, errorStatus } from '@/core/transport/api-error'
import { consoleText } from '@/ui/console/console-text'
import { InfoNote } from '@/ui/info-note'
import { PlatformAdminApi } from '../../api'
import { describeError } from '../../shared/error-catalogue'
import { ConsoleForm, SubmitRow } from '../../shared/form'
import { useAnswer } from '../../shared/hooks'
import { lines, muted, RecordTable, warning } from '../../shared/records'
import { LoadState, Outcome, SectionCard } from '../../shared/widgets'
import { type EmployeeOfCompany, RadioCards } from '../parts'
import { useChoice } from '../use-draft'

const modeText = (mode: EgressMode | null | undefined) => consoleText(egressModeKey(mode))

const egressErrorText = (failure: unknown) =>
  translateOr(consoleText, egressErrorKey(errorCode(failure)), describeError(failure))

interface EgressFormProps<Choice extends string>
  extends Pick<ComponentProps<typeof RadioCards<Choice>>, 'label' | 'name' | 'options'> {
  saved: Choice
  hint: ReactNode
  button: string
  /** Strict whatever is chosen here. */
  strict?: boolean
  send(choice: Choice): Promise<unknown>
  reload(): void
}

function EgressForm<Choice extends string>({
  saved,
  hint,
  button,
  strict,
  send,
  reload,
  ...radios
}: EgressFormProps<Choice>) {
  const { action, choice, dirty, choose, discard } = useChoice(saved, egressErrorText)

  const save = () =>
    send(choice).then(reload, (failure) => {
      // The stored setting has changed meanwhile.
      if (errorStatus(failure) === 409) {
        discard()
        reload()
      }
      throw failure
    })

  return (
    <ConsoleForm
      label={radios.label}
      busy={!!action.busy}
      onSubmit={() => action.run('save', save, consoleText('egress.saved'))}
    >
      <p className="kv-hint">{hint}</p>
      <Outcome of={action} />
      <RadioCards {...radios} value={choice} onChange={choose} />
      <SubmitRow disabled={!dirty}>{action.busy ? consoleText('egress.saving') : button}</SubmitRow>
      <EgressCoverageNote strict={strict || choice === 'kovra_only'} />
    </ConsoleForm>
  )
}

function EgressCoverageNote({ strict }: { strict: boolean }) {
  const list = (title: string, keys: readonly (typeof EGRESS_IMPACT_KEYS | typeof EGRESS_UNCOVERED_KEYS)[number][]) => (
    <>
      <b className="kv-label">{title}</b>
      <ul className="kv-bullets">
        {keys.map((key) => (
          <li key={key}>{consoleText(key)}</li>
        ))}
      </ul>
    </>
  )
  return (
    <div className="kv-hint">
      {strict && list(consoleText('egress.impactTitle'), EGRESS_IMPACT_KEYS)}
      {list(consoleText('egress.uncoveredTitle'), EGRESS_UNCOVERED_KEYS)}
      <p>{consoleText('egress.computers')}</p>
    </div>
  )
}

export function SandboxEgressPanel({ companyId }: { companyId: string }) {
  const loaded = useAnswer(PlatformAdminApi.companyEgress, companyId)
  const { enabled, companyDefault, employees = [] } = loaded.data ?? {}
  const saved = egressModeOrDefault(companyDefault)
  return (
    <SectionCard title={consoleText('egress.title')}>
      <LoadState of={loaded} loading="正在加载…" />
      {enabled && (
        <EgressForm
          label={consoleText('egress.companyDefault')}
          name={`platform-egress-${companyId}`}
          hint={consoleText('egress.lead') + consoleText('egress.companyHint')}
          button="保存企业默认档位"
          options={EGRESS_MODES.map((mode) => ({
            value: mode,
            title: modeText(mode),
            extra: mode === saved && '（当前）',
            description: consoleText(egressModeSubKey(mode)),
          }))}
          saved={saved}
          send={(mode) => PlatformAdminApi.setCompanyEgress(companyId, mode)}
          reload={loaded.reload}
        />
      )}
      {enabled === false && (
        <>
          <p className="kv-hint">
            未开启「员工沙箱出站限制」（kovra_sandbox_egress_gate）功能开关：员工沙箱按原来的方式联网，下面只读。开启后可在这里设置企业默认档位。
          </p>
          <p>
            已存的企业默认档位：{companyDefault ? modeText(companyDefault) : '未设置'}
            （开关关闭时不生效，员工一律按开放公网运行）
          </p>
        </>
      )}
      {employees.length > 0 && <EgressTable employees={employees} />}
    </SectionCard>
  )
}

const EgressTable = ({ employees }: Pick<CompanyEgress, 'employees'>) => (
  <RecordTable
    label="员工的出站档位"
    rows={employees}
    rowKey={({ agentId }) => agentId}
    empty=""
    columns={[
      { key: 'name', head: '员工', cell: (row) => lines(<b>{row.name}</b>, !row.platformModel && '非平台模型') },
      { key: 'own', head: '员工设置', cell: (row) => (row.employee ? modeText(row.employee) : muted('跟随企业')) },
      { key: 'effective', head: '当前档位', cell: (row) => modeText(row.effective) },
      { key: 'source', head: '来源', cell: (row) => consoleText(egressSourceKey(row.source)) },
      { key: 'refusal', head: '不能启动的原因', cell: (row) => warning(egressReasonText(row.refusal)) },
    ]}
  />
)

export function EmployeeSandboxEgressPanel({ companyId, agentId }: EmployeeOfCompany) {
  const loaded = useAnswer(PlatformAdminApi.employeeEgress, companyId, agentId)
  const egress = loaded.data
  return (
    <>
      <LoadState of={loaded} loading="正在加载…" />
      {egress && <EffectiveEgress egress={egress} />}
      {egress?.enabled && (
        <EgressForm
          label={consoleText('egress.employeeTitle')}
          name={`platform-egress-agent-${agentId}`}
          hint={consoleText('egress.employeeHint')}
          button="保存"
          strict={egress.companyDefault === 'kovra_only'}
          options={employeeEgressOptions(egress).map(({ value, disabled, reasonKey }) => ({
            value,
            disabled,
            title:
              value === 'follow'
                ? consoleText('egress.choice.follow', { mode: modeText(egress.companyDefault) })
                : consoleText('egress.choice.kovra_only'),
            description: reasonKey && consoleText(reasonKey),
          }))}
          saved={employeeEgressChoice(egress.employee)}
          send={(choice) => PlatformAdminApi.setEmployeeEgress(companyId, agentId, egressModeFromChoice(choice))}
          reload={loaded.reload}
        />
      )}
      {egress?.enabled === false && <p className="kv-hint">未开启「员工沙箱出站限制」功能开关，只读。</p>}
    </>
  )
}

function EffectiveEgress({ egress: { effective, source, companyDefault, refusal } }: { egress: AgentEgress }) {
  const reason = egressReasonText(refusal)
  return (
    <>
      <p>
        当前档位：<b className="kv-label">{modeText(effective)}</b>（{consoleText(egressSourceKey(source))}
        ）；企业默认：{modeText(companyDefault)}
      </p>
      {reason && (
        <InfoNote role="alert" tone="alarm">
          <b>{consoleText('egress.refusalTitle')}</b>
          {reason}
        </InfoNote>
      )}
    </>
  )
}
