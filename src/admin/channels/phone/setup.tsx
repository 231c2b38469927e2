import type { PhoneOverview } from '@/core/api/channels/phone'
import { type PhoneSetupStep, phoneAlerts } from '@/core/rules/phone/setup'
import { useCompanyRole } from '@/core/stores/company-role'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { IconCheck, IconCheckCircle, IconWarning } from '@/ui/icons'
import type { OpenDialog } from './parts'

interface SetupProps {
  overview: PhoneOverview
  open: OpenDialog
}

export function PhoneAlertList({ overview, open }: SetupProps) {
  const alerts = phoneAlerts(overview)
  if (alerts.length === 0) return null
  return (
    <div className="grid gap-2">
      {alerts.map(({ key, tone, text, deviceId, callId }) => {
        const device = overview.devices.find(({ id }) => id === deviceId)
        return (
          <div key={key} role="alert" className={`kv-phones-alert kv-tone-${tone}`}>
            <IconWarning />
            <p>{device && key.startsWith('mismatch-') ? `${text} ${device.next}` : text}</p>
            {device && callId && (
              <Button
                size="small"
                variant="primary"
                onClick={() => open({ kind: 'resolve', callId, deviceLabel: device.label })}
              >
                处理这通电话
              </Button>
            )}
          </div>
        )
      })}
    </div>
  )
}

export function PhoneSetupSteps(props: SetupProps & { steps: PhoneSetupStep[]; addNumbers(): void }) {
  const { steps, overview, open, addNumbers } = props
  const isOwner = useCompanyRole() === 'owner'
  const next = steps.find(({ done }) => !done)
  if (!next) return null

  const [board] = overview.unboundBoards
  const device = overview.devices.find(({ grant }) => !grant?.callEnabled)
  // One button through all steps, so that the focus stays on it.
  const button = (label: string, onClick: () => void) => (
    <Button variant="primary" onClick={onClick}>
      {label}
    </Button>
  )
  const waiting = (text: string) => <span className="kv-secondary">{text}</span>
  const action = {
    commitment: isOwner ? button('阅读并确认', () => open({ kind: 'commit' })) : waiting('需要企业所有者登录后确认'),
    device: board ? button('绑定话机板', () => open({ kind: 'bind', board })) : waiting('等待话机板上线…'),
    grant: device && button('授权给员工', () => open({ kind: 'grant', device })),
    numbers: button('添加号码', addNumbers),
    credits: waiting('联系商务为企业钱包充值'),
  }[next.key]

  return (
    <Card>
      <CardHead
        icon={<IconCheckCircle />}
        title="开通电话"
        extra={<span className="kv-hint">{`已完成 ${steps.filter(({ done }) => done).length} / ${steps.length}`}</span>}
      />
      <ol className="kv-phones-steps">
        {steps.map((step, index) => (
          <li key={step.key} data-done={step.done} aria-current={step === next ? 'step' : undefined}>
            <i>{step.done ? <IconCheck title="已完成" /> : index + 1}</i>
            <b>{step.title}</b>
            {!step.done && <p>{step.hint}</p>}
          </li>
        ))}
      </ol>
      {action && (
        <div className="mt-3 flex flex-wrap items-center gap-3">
          <p>
            下一步：<b className="kv-label">{next.title}</b>
          </p>
          {action}
        </div>
      )}
    </Card>
  )
}
