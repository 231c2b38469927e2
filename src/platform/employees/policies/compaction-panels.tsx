import type { CompactionRow, CompanyCompaction, EmployeeCompaction } from '@/core/api/platform/employees'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import { useIsMobileLayout } from '@/core/device/window-size'
import { useResource } from '@/core/resource'
import {
  COMPACTION_POLICIES,
  COMPACTION_PROFILE_KEYS,
  type CompactionPolicy,
  type CompactionProfile,
} from '@/core/rules/employees/compaction'
import { MANAGED_ENGINE } from '@/core/rules/employees/engines'
import { Badge } from '@/ui/badge'
import { Card } from '@/ui/card'
import { Select } from '@/ui/forms/select'
import { InfoNote } from '@/ui/info-note'
import { Fold } from '@/ui/page/fold'
import { PlatformAdminApi } from '../../api'
import { useAction } from '../../shared/hooks'
import { alarm, lines, muted, RecordTable, warning } from '../../shared/records'
import { LoadState, SectionCard, SmallButton, Subsection } from '../../shared/widgets'
import { describeEngine } from '../employee-texts'
import { EmployeeDisclosure, type EmployeeOfCompany } from '../parts'
import { CompactionForm, PolicyPill } from './compaction-form'
import {
  announceCompactionChange,
  CompactionSourceLabels,
  compactionProfileLabel,
  type ProfileChoice,
  useCompactionChanged,
} from './compaction-profiles'

async function setEmployeeProfile({ companyId, agentId }: EmployeeOfCompany, profile: CompactionProfile | null) {
  await PlatformAdminApi.setEmployeeCompaction(companyId, agentId, profile)
  announceCompactionChange(companyId)
}

const InEffect = ({
  label,
  policy,
  source,
}: {
  label: string
  policy: CompactionPolicy
  source: CompactionRow['source']
}) => (
  <p className="kv-actions kv-hint">
    {label}
    <PolicyPill policy={policy} />
    {CompactionSourceLabels[source]}
  </p>
)

export function CompactionProfilePanel({ companyId, employees }: { companyId: string; employees: PlatformEmployee[] }) {
  // Its rows follow a delivery, a departure, and a change of engine or computer.
  const revision = JSON.stringify(
    employees.map(({ id, departedAt, engine, computerId }) => [id, departedAt, engine, computerId]),
  )
  const loaded = useResource(`platform-compaction:${companyId}`, () => PlatformAdminApi.companyCompaction(companyId), {
    revision,
  })
  useCompactionChanged(companyId, loaded.reload)
  const record = loaded.data

  async function send(profile: CompactionProfile | null) {
    await PlatformAdminApi.setCompanyCompaction(companyId, profile)
    announceCompactionChange(companyId)
  }

  return (
    <SectionCard
      id="kp-company-compaction"
      title="上下文压缩档位"
      extra={
        record && <InEffect label="企业当前生效：" policy={record.companyEffective} source={record.companySource} />
      }
    >
      <LoadState of={loaded} loading="正在加载…" />
      {record && (
        <>
          <p className="kv-hint">
            控制长会话自动压缩的触发线和保留的近期原文。保存后，空闲员工数秒内生效；执行中的任务在当前回合结束后切换，不会中断，也不丢上下文。
          </p>
          {!record.hasEntitlement && (
            <InfoNote tone="warn">
              该企业尚未补写合同权益，暂不可保存企业默认档位；请先在「概览」补写合同权益，或直接在下方员工列表中单独设置。
            </InfoNote>
          )}
          <CompactionForm
            scope="company"
            saved={record.companyProfile}
            inherited={record.globalDefault}
            inheritDetail={`来自${CompactionSourceLabels[record.globalDefaultSource]}`}
            disabled={!record.hasEntitlement}
            send={send}
          />
          {record.employees.length > 0 && <Overrides companyId={companyId} record={record} />}
        </>
      )}
    </SectionCard>
  )
}

function Overrides({ companyId, record }: { companyId: string; record: CompanyCompaction }) {
  const isMobile = useIsMobileLayout()
  const outdated = record.employees.filter((row) => row.applicable && row.runtimeStatus === 'outdated').length
  const title = '按员工单独覆盖（优先级：员工设置 > 企业默认 > 平台默认）'
  const hint =
    outdated > 0 &&
    warning(`有 ${outdated} 名员工所在电脑端低于 ${record.minDaemonVersion}，配置可提前保存，升级电脑端后热生效。`)
  const table = (
    <RecordTable
      label="员工的上下文压缩档位"
      rows={record.employees}
      rowKey={({ agentId }) => agentId}
      empty=""
      columns={[
        {
          key: 'name',
          head: '员工',
          cell: (row) => lines(<b>{row.name}</b>, !row.applicable && `引擎：${describeEngine(row.engine)}`),
        },
        { key: 'runtime', head: '运行状态', cell: (row) => <CompactionRuntimeBadge row={row} /> },
        {
          key: 'own',
          head: '员工设置（改后即存）',
          phoneLabel: '员工设置',
          cell: (row) =>
            row.applicable ? (
              <OverrideSelect companyId={companyId} row={row} inherited={record.companyEffective} />
            ) : (
              muted('仅默认长上下文引擎适用')
            ),
        },
        {
          key: 'effective',
          head: '当前生效',
          cell: (row) =>
            row.applicable ? lines(<PolicyPill policy={row.effective} />, CompactionSourceLabels[row.source]) : null,
        },
      ]}
    />
  )
  // On a phone the same people have just been listed above.
  return isMobile ? (
    <Fold summary={title}>
      {hint}
      {table}
    </Fold>
  ) : (
    <Subsection title={title} hint={hint}>
      {table}
    </Subsection>
  )
}

function CompactionRuntimeBadge({ row }: { row: CompactionRow }) {
  const { applicable, runtimeStatus, computerName, computerDaemonVersion, minDaemonVersion } = row
  if (!applicable) return <Badge tone="gray">不适用</Badge>
  if (runtimeStatus === 'unassigned') return <Badge tone="gray">未分配电脑</Badge>
  if (runtimeStatus === 'outdated')
    return lines(
      <Badge tone="amber">需升级电脑端</Badge>,
      `${computerName ?? '—'} · daemon ${computerDaemonVersion}（需 ≥ ${minDaemonVersion}）`,
    )
  return lines(
    runtimeStatus === 'ready' ? <Badge tone="green">支持热生效</Badge> : <Badge tone="gray">版本未知</Badge>,
    computerName,
  )
}

function OverrideSelect({
  companyId,
  row,
  inherited,
}: {
  companyId: string
  row: CompactionRow
  inherited: CompactionPolicy
}) {
  const { busy, error, notice, run } = useAction()
  const value = row.employeeProfile ?? ''
  return (
    <>
      <Select<ProfileChoice>
        ariaLabel={`${row.name} 的上下文压缩档位`}
        inputSize="sm"
        disabled={!!busy}
        options={[
          { value: '', label: `跟随企业默认（${compactionProfileLabel(inherited)}）` },
          ...COMPACTION_PROFILE_KEYS.map((key) => ({
            value: key,
            label: compactionProfileLabel(COMPACTION_POLICIES[key]),
          })),
        ]}
        value={value}
        onValueChange={(choice) =>
          choice !== value &&
          run('save', () => setEmployeeProfile({ companyId, agentId: row.agentId }, choice || null), '已保存')
        }
      />
      {(busy || error || notice) && <small role="status">{busy ? '保存中…' : error ? alarm(error) : notice}</small>}
    </>
  )
}

export function EmployeeCompactionSection({
  engine = MANAGED_ENGINE,
  ...who
}: EmployeeOfCompany & { engine?: string }) {
  const { companyId, agentId } = who
  const key = engine === MANAGED_ENGINE ? `platform-compaction:${companyId}:${agentId}` : null
  const loaded = useResource(key, () => PlatformAdminApi.employeeCompaction(companyId, agentId))
  useCompactionChanged(companyId, loaded.reload)
  const record = loaded.data

  if (!key || record?.applicable === false) {
    return (
      <EmployeeDisclosure title="上下文压缩档位" extra={<Badge tone="gray">不适用</Badge>}>
        <p className="kv-hint">
          该员工当前使用「{describeEngine(record?.engine ?? engine)}
          」引擎。上下文压缩档位仅对默认长上下文引擎生效，当前不适用。
        </p>
      </EmployeeDisclosure>
    )
  }
  const status = record && (
    <>
      <PolicyPill policy={record.effective} />
      {record.runtimeStatus === 'outdated' && <Badge tone="amber">需升级</Badge>}
    </>
  )
  return (
    <EmployeeDisclosure title="上下文压缩档位" extra={status}>
      <LoadState of={loaded} loading="正在加载…" />
      {record && <EmployeeCompactionEditor {...who} record={record} />}
    </EmployeeDisclosure>
  )
}

function EmployeeCompactionEditor({ record, ...who }: EmployeeOfCompany & { record: EmployeeCompaction }) {
  return (
    <>
      <InEffect label="当前生效：" policy={record.effective} source={record.source} />
      {record.runtimeStatus === 'outdated' && (
        <InfoNote tone="warn">
          <b>电脑端版本较旧</b>
          {`所在电脑「${record.computerName ?? '未知'}」当前运行 daemon ${record.computerDaemonVersion}，低于 ${record.minDaemonVersion}；配置可提前保存，升级电脑端后自动热生效。`}
        </InfoNote>
      )}
      {record.runtimeStatus === 'unassigned' && (
        <p className="kv-hint">该员工暂未分配电脑，分配电脑后将按所选档位运行。</p>
      )}
      <CompactionForm
        scope="employee"
        saved={record.employeeProfile}
        inherited={record.companyEffective}
        send={(profile) => setEmployeeProfile(who, profile)}
      />
      <p className="kv-hint">
        {
          '优先级：员工单独设置 > 企业默认 > 平台默认。修改后将在当前回合结束后平滑重启会话进程并续接上下文，不中断进行中的任务。'
        }
      </p>
    </>
  )
}

export const CompactionTeaser = ({ onJump }: { onJump(): void }) => (
  <Card className="kv-actions">
    <b className="kv-row-title">长会话成本优化</b>
    <span className="kv-hint grow">
      可按企业默认或单个数字员工调整上下文压缩档位（默认节能 150k / 20k，空闲数秒内热生效）。
    </span>
    <SmallButton onClick={onJump}>前往「员工」调整档位 →</SmallButton>
  </Card>
)
