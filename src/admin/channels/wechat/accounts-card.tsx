import { type WechatComputer, wechatApi } from '@/core/api/channels/wechat'
import { useResource } from '@/core/resource'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { FieldError } from '@/ui/forms/form-field'
import { IconMonitor, IconRefresh } from '@/ui/icons'
import { type AdminAction, useAdminAction } from '../../use-admin-action'
import { obstacleOf } from './rules'

export function WechatAccountsCard({ onChanged }: { onChanged(): void }) {
  const { data, error, loading, reload } = useResource('wechat-accounts', wechatApi.accounts)
  const action = useAdminAction(() => {
    onChanged()
    return reload()
  })
  if (data?.enabled === false) return null

  function refresh() {
    action.setError(null)
    reload()
  }

  const failure = action.error ?? error
  return (
    <Card>
      <CardHead
        icon={<IconMonitor />}
        title="电脑上的微信账号"
        extra={
          <Button size="small" icon={<IconRefresh />} disabled={action.busy !== null} onClick={refresh}>
            刷新状态
          </Button>
        }
      />
      <div className="mb-3 grid gap-1">
        <p className="kv-hint">
          管理员在这里绑定员工电脑上登录的账号。员工可执行的操作和允许访问的会话，在下方「按员工授权」里单独设置。换账号后需要重新绑定和授权。
        </p>
        <p className="kv-hint">
          首次使用时，运行环境会自动打开微信登录副本，请扫码并在手机确认。完成后刷新这里的状态，再绑定账号。员工专用物理
          Mac 和 macOS 虚拟机使用相同流程。
        </p>
        {failure && <FieldError>{failure}</FieldError>}
        {!data && loading && <p role="status">正在读取电脑状态…</p>}
        {data?.computers.length === 0 && <p>尚无员工专用电脑或 macOS 虚拟机。</p>}
      </div>
      <ul>
        {data?.computers.map((computer) => (
          <Account key={computer.computerId} computer={computer} action={action} />
        ))}
      </ul>
    </Card>
  )
}

function Account({ computer, action: { busy, act } }: { computer: WechatComputer; action: AdminAction }) {
  const { computerId, computerName, agentName, instanceId, accountRef, clientVersion, toolVersion } = computer
  const obstacle = obstacleOf(computer)
  const isRunning = busy === computerId
  const bind = () => wechatApi.bind({ computerId, accountRef, label: `${computerName}的微信` })
  return (
    <li className="kv-channel-line">
      <div className="kv-row-main">
        <b className="kv-row-title">{computerName}</b>
        <span className="kv-row-meta">{`${agentName ?? '未分配员工'} · ${instanceId ? '已绑定' : '未绑定'}`}</span>
      </div>
      <div className="kv-wechat-report">
        <p className={obstacle ? 'kv-text-amber' : undefined}>{obstacle ?? `当前账号：${accountRef}`}</p>
        <span className="kv-row-meta">{`微信 ${clientVersion ?? '未检测'} · 工具 ${toolVersion ?? '未检测'}`}</span>
      </div>
      <div className="kv-actions kv-wechat-actions">
        <Button
          size="small"
          variant={instanceId ? 'plain' : 'primary'}
          busy={isRunning}
          disabled={!isRunning && (busy !== null || obstacle !== null)}
          onClick={() => act(computerId, bind)}
        >
          {isRunning ? '处理中…' : instanceId ? '核对并绑定当前账号' : '绑定当前账号'}
        </Button>
        {instanceId && (
          <Button
            size="small"
            variant="ghost-danger"
            disabled={busy !== null}
            onClick={() => act(computerId, () => wechatApi.unbind(instanceId))}
          >
            解绑
          </Button>
        )}
      </div>
    </li>
  )
}
