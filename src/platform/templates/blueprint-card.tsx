import { dotted } from '@/core/rules/lists'
import { Badge } from '@/ui/badge'
import { Card } from '@/ui/card'
import { Pill } from '@/ui/console/pill'
import { linkTo } from '../routing/navigation'
import type { ConsoleRoute } from '../routing/route'
import { runtimeLocationLabel, statusLabel } from '../shared/labels'
import { type BlueprintGroup, blueprintStatusTone } from './blueprint-groups'

export function BlueprintCard({ group, route }: { group: BlueprintGroup; route: ConsoleRoute }) {
  const { id, retired, others, pendingDrafts, employees, employeesOnOtherVersions } = group
  const { name, roleTemplate, version, status, runtimeProfile } = group.current
  const traits = [
    runtimeProfile?.runtimes?.map(runtimeLocationLabel).join(' / ') || '运行位置尚未声明',
    runtimeProfile?.imageVariant === 'browser' ? '浏览器环境' : '基础环境',
    runtimeProfile?.modelSource?.map((source) => (source === 'platform' ? '平台模型' : '客户自有模型')).join(' / '),
  ]
  return (
    <Card aria-label={name}>
      <a className="kv-shelf-head kv-plain-link" {...linkTo({ ...route, tab: 'detail' })}>
        <span aria-hidden className="kv-tile kv-tone-gray">
          {[...name][0]}
        </span>
        <div className="kv-row-main">
          <h2>{dotted(name, roleTemplate !== name && roleTemplate)}</h2>
          <code>{id}</code>
        </div>
        <Pill tone={blueprintStatusTone(status)}>{retired ? '已下线' : `v${version} ${statusLabel(status)}`}</Pill>
      </a>
      <div className="kv-badges">
        {traits.filter(Boolean).map((trait) => (
          <Badge key={trait} tone="gray">
            {trait}
          </Badge>
        ))}
        {pendingDrafts.length > 0 && (
          <Badge tone="purple">草稿 {pendingDrafts.map((draft) => `v${draft.version}`).join('、')} 待激活</Badge>
        )}
        {others.length > 0 && <Badge tone="gray">另有 {others.length} 个版本</Badge>}
      </div>
      <footer>
        <span className="kv-label">{employees} 名在用</span>
        {employeesOnOtherVersions > 0 ? (
          <a className="kv-link" {...linkTo({ ...route, tab: 'employees' })}>
            {employeesOnOtherVersions} 名在其他版本，可升级
          </a>
        ) : (
          <span className="kv-none">{employees > 0 ? '都在当前版本' : '还没有员工'}</span>
        )}
        <a className="kv-link ml-auto" {...linkTo({ ...route, tab: 'grants' })}>
          企业授权
        </a>
      </footer>
    </Card>
  )
}
