import type { PlatformComputerOverview } from '@/core/api/platform/computers'
import { dotted } from '@/core/rules/lists'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { confirmQuestion } from '@/ui/console/confirm'
import { TextField } from '@/ui/console/fields'
import { Fact, Facts } from '@/ui/page/facts'
import { PlatformAdminApi } from '../../api'
import { ConsoleForm } from '../../shared/form'
import { useAction } from '../../shared/hooks'
import { formatDateTime } from '../../shared/labels'
import { useFields } from '../../shared/use-fields'
import { Outcome, SectionCard, type Standing } from '../../shared/widgets'
import {
  buildRuntimeTarget,
  daemonTargetStatus,
  runtimeTargetSourceLabel,
  runtimeTargetStatus,
} from '../computer-texts'

const badge = ({ tone, label }: Standing) => (
  <Badge tone={tone} className="h-auto whitespace-normal">
    {label}
  </Badge>
)

export function RuntimeTargetPanel({ overview, onChanged }: { overview: PlatformComputerOverview; onChanged(): void }) {
  const { computer, runtime, engines } = overview
  const { reported, target, global, override } = runtime
  const action = useAction()
  const { fields, field } = useFields(() => ({
    runtimeVersion: override?.runtimeVersion ?? '',
    daemonVersion: override?.daemonVersion ?? '',
    manifestUrl: '',
  }))

  async function save() {
    const send = () => PlatformAdminApi.setRuntimeTarget(computer.id, buildRuntimeTarget(fields))
    if (await action.run('target', send, '已为这台电脑指定运行环境目标。')) onChanged()
  }

  async function clear() {
    const question = `清除「${computer.name}」的按电脑目标，回到全局默认？`
    if (!(await confirmQuestion(question, { okText: '恢复跟随全局', danger: false }))) return
    const send = () => PlatformAdminApi.setRuntimeTarget(computer.id, null)
    if (await action.run('clear', send, '已恢复跟随全局目标。')) onChanged()
  }

  return (
    <SectionCard title="运行环境">
      <Outcome of={action} />
      <Facts>
        <Fact label="运行环境包">
          {`上报 ${reported.runtimeVersion ?? '—'} · 目标 ${target.runtimeVersion ?? '—'}（${runtimeTargetSourceLabel(target.source)}）`}
          {badge(runtimeTargetStatus(runtime))}
        </Fact>
        <Fact label="daemon">
          {`上报 ${reported.daemonVersion ?? '—'} · 目标 ${target.daemonVersion ?? '—'} `}
          {badge(daemonTargetStatus(runtime))}
        </Fact>
        <Fact label="全局默认">{`运行环境 ${global.runtimeVersion ?? '未配置'} · daemon ${global.daemonVersion ?? '未配置'}`}</Fact>
        {override && (
          <Fact label="按电脑目标">
            {`${override.runtimeVersion}，设定于 ${formatDateTime(override.setAt)}`}
            <p className="kv-hint break-all">{override.manifestUrl}</p>
          </Fact>
        )}
        <Fact label="引擎">
          {engines
            .map(
              ({ id, version, blockedReason }) =>
                `${id}${version ? ` ${version}` : ''}${blockedReason ? '（不可用）' : ''}`,
            )
            .join('、') || '尚未上报'}
          <p className="kv-hint">
            {dotted(
              `最近上报 ${formatDateTime(computer.enginesReportedAt)}`,
              computer.daemonSupervised && '以服务方式运行',
              computer.daemonSupervised === false && '前台命令运行',
            )}
          </p>
        </Fact>
      </Facts>
      {computer.kind !== 'cloud' && !computer.revokedAt && (
        <ConsoleForm label="按电脑目标" busy={Boolean(action.busy)} onSubmit={save}>
          <p className="kv-hint">
            按电脑目标只影响这一台。桌面版会在员工空闲时自动装上更新的目标，不会降到更低的目标；命令行安装和平台托管镜像不会自己更新，要按目标重装运行环境包或重建镜像。清单地址留空时按全局发布地址推导，且只能指向本部署的发布站点；只能选已发布的版本（保存时会读一次它的清单）；daemon
            版本留空时取清单里写的。
          </p>
          <div className="kv-console-fields">
            <TextField label="运行环境版本" required placeholder="如 1.0.13" {...field('runtimeVersion')} />
            <TextField label="daemon 版本（选填）" placeholder="如 0.18.7-kovra.13" {...field('daemonVersion')} />
            <TextField label="清单地址（选填）" placeholder="留空按发布地址推导" {...field('manifestUrl')} />
          </div>
          <div className="kv-actions">
            <Button type="submit" variant="primary" disabled={!fields.runtimeVersion.trim()}>
              {action.busy === 'target' ? '保存中…' : '设为这台电脑的目标'}
            </Button>
            {override && <Button onClick={clear}>恢复跟随全局</Button>}
          </div>
        </ConsoleForm>
      )}
    </SectionCard>
  )
}
