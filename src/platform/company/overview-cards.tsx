import { Button } from '@/ui/button'
import { Fact, Facts } from '@/ui/page/facts'
import { ProgressBar } from '@/ui/progress-bar'
import { AlertRow } from '../overview/alert-list'
import { linkTo } from '../routing/navigation'
import { statusLabel } from '../shared/labels'
import { SectionCard } from '../shared/widgets'
import { deliveryChecklistItems } from './delivery-steps'
import { formatEntitlementValue, monthlyCreditsText } from './entitlement-fields'
import type { CompanyTabProps } from './use-company'

const MARKS = { done: ['✓', 'green', '已完成'], skip: ['–', 'gray', '已跳过'], todo: ['!', 'amber', '待办'] }

export function DeliveryChecklist({ detail, wallet, access, onAct }: CompanyTabProps) {
  const steps = deliveryChecklistItems(detail, wallet.data, access.data?.granted ?? null)
  const settled = steps.filter(({ state }) => state !== 'todo').length
  return (
    <SectionCard title="交付清单" extra={`${settled}/${steps.length}`}>
      <ProgressBar percent={(settled / steps.length) * 100} />
      <div className="kv-flush">
        {steps.map((step) => {
          const [mark, tone, meaning] = MARKS[step.state]
          const way =
            step.key === 'grants' ? (
              <a className="kv-btn kv-btn-small" {...linkTo({ page: 'blueprints' })}>
                去授权
              </a>
            ) : (
              <Button size="small" onClick={() => onAct(step)}>
                {step.actionLabel}
              </Button>
            )
          return (
            <div key={step.key} className="kv-row">
              <span role="img" aria-label={meaning} className={`kv-step-mark kv-tone-${tone}`}>
                {mark}
              </span>
              <span className="kv-row-main">
                <b>{step.label}</b>
                <span className="kv-row-meta">{step.detail}</span>
              </span>
              {step.state === 'todo' && way}
            </div>
          )
        })}
      </div>
    </SectionCard>
  )
}

export function CompanyAttentionCard({ companyId, alerts, onAct }: CompanyTabProps) {
  return (
    <SectionCard title="需要处理" extra={`${alerts.length} 件`}>
      {alerts.length === 0 ? (
        <p className="kv-hint">没有待处理的事。</p>
      ) : (
        <div className="kv-flush">
          {alerts.map((alert, index) => (
            <AlertRow key={index} alert={{ ...alert, companyId }}>
              <Button size="small" onClick={() => onAct(alert)}>
                {alert.actionLabel}
              </Button>
            </AlertRow>
          ))}
        </div>
      )}
    </SectionCard>
  )
}

export function EntitlementCard({ detail: { company, entitlement: terms }, onAct }: CompanyTabProps) {
  const edit = (
    <Button size="small" onClick={() => onAct({ action: 'terms' })}>
      {terms ? '编辑权益' : '补写权益'}
    </Button>
  )
  const unclaimed = terms?.pendingOwnerEmail ? `待认领：${terms.pendingOwnerEmail}` : '未设置'
  return (
    <SectionCard title="合同权益" extra={edit}>
      {!terms && (
        <div className="kv-note kv-note-alarm">
          <b>没有权益行</b>
          <p>席位不受合同限制，平台模型也不会被余额拦截，并且无法发放积分。请先补写权益。</p>
        </div>
      )}
      <Facts>
        <Fact label="合同编号">{terms?.contractRef}</Fact>
        <Fact label="合同状态">{statusLabel(terms?.status)}</Fact>
        <Fact label="合同期">
          {terms ? `${terms.periodStart} 至 ${terms.periodEnd}（账期日 ${terms.billingAnchorDay}）` : '未配置'}
        </Fact>
        <Fact label="数字员工席位">
          {terms &&
            `${terms.seatsTotal}（其中平台模型 ${terms.seatsPlatformModel}，托管电脑 ${terms.seatsHosted ?? '不计数'}）`}
        </Fact>
        <Fact label="可邀请成员数">{terms && (terms.humanSeats ?? '不限')}</Fact>
        <Fact label="单文件上传上限">{formatEntitlementValue('maxUploadBytes', terms?.maxUploadBytes || null)}</Fact>
        <Fact label="每月赠送积分">{terms && monthlyCreditsText(terms.seatsPlatformModel)}</Fact>
        <Fact label="负责人">{company.ownerUserId ? '已认领' : unclaimed}</Fact>
        <Fact label="企业 ID">
          <code>{company.id}</code>
        </Fact>
      </Facts>
    </SectionCard>
  )
}
