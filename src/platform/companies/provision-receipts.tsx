import { type ReactNode, useState } from 'react'
import type { InvitationEmailOutcome, ProvisionResult } from '@/core/api/platform/companies'
import { useResource } from '@/core/resource'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { TextField } from '@/ui/console/fields'
import { submitting } from '@/ui/forms/submitting'
import { Fact, Facts } from '@/ui/page/facts'
import { PlatformAdminApi } from '../api'
import { linkTo, navigateConsole } from '../routing/navigation'
import { companyRoute } from '../routing/route'
import { formatBeijingTime, labelIn } from '../shared/labels'
import { clearLastRequest, readLastRequest } from '../shared/request-ids'
import { ErrorBanner } from '../shared/widgets'

/** Sent, but not known to have arrived. */
export const OPENING_PENDING_SCOPE = 'company-opening:pending'
export const OPENING_LAST_SCOPE = 'company-opening:last'

const InvitationEmailOutcomeLabels: Record<InvitationEmailOutcome, string> = {
  manual: '未发送，已选择人工交付链接',
  unconfirmed: '投递结果待核对',
  accepted: '邮件服务已接受发送申请',
  failed: '发送失败，可人工交付',
  unconfigured: '未发送，当前部署未配置发件域名',
  simulated: '测试邮件已模拟发送，未实际投递',
}

export function ProvisionFacts({
  requestId,
  result,
  children,
}: {
  requestId: string
  result: ProvisionResult
  children?: ReactNode
}) {
  return (
    <Facts>
      <Fact label="开通请求号">
        <code>{requestId}</code>
      </Fact>
      <Fact label="企业 ID">
        <code>{result.id}</code>
      </Fact>
      {result.seatsTotal !== null && <Fact label="开通时的数字员工席位">{result.seatsTotal}</Fact>}
      {children}
      <Fact label="负责人邀请邮件">{labelIn(InvitationEmailOutcomeLabels, result.emailStatus ?? 'unconfirmed')}</Fact>
    </Facts>
  )
}

export function ProvisionedCompanyActions({ companyId }: { companyId: string }) {
  return (
    <div className="kv-actions">
      <a className="kv-btn kv-btn-primary" {...linkTo(companyRoute(companyId))}>
        打开企业页
      </a>
      <Button onClick={() => navigateConsole(companyRoute(companyId, 'members'), { panel: 'invite' })}>
        签发负责人入职链接
      </Button>
    </div>
  )
}

export function ProvisionReceiptLookup({ onClose }: { onClose(): void }) {
  const [text, setText] = useState(() => readLastRequest(OPENING_LAST_SCOPE) ?? '')
  const [asked, setAsked] = useState({ id: text, attempt: 0 })
  const {
    data: receipt,
    error,
    loading,
  } = useResource(asked.id ? JSON.stringify(asked) : null, async () => {
    const answer = await PlatformAdminApi.companyProvisionReceipt(asked.id)
    clearLastRequest(OPENING_PENDING_SCOPE, asked.id)
    return answer
  })

  return (
    <ConsoleDrawer title="查开通回执" onClose={onClose}>
      <form
        data-kept
        className="flex items-end gap-2"
        onSubmit={submitting(() => setAsked({ id: text.trim(), attempt: asked.attempt + 1 }))}
      >
        <TextField label="开通请求号" className="flex-1" required maxLength={128} value={text} onChange={setText} />
        <Button type="submit" busy={loading} disabled={!text.trim()}>
          {loading ? '查询中…' : '查询回执'}
        </Button>
      </form>
      <ErrorBanner error={error} />
      {receipt && (
        <section aria-label="企业开通回执" className="kv-console-form">
          <h3 className="kv-card-title">{receipt.name} 已开通</h3>
          <ProvisionFacts requestId={receipt.requestId} result={receipt}>
            <Fact label="开通时间（北京）">{formatBeijingTime(receipt.createdAt)}</Fact>
          </ProvisionFacts>
          <p className="kv-hint">负责人邀请链接只在首次开通时显示。需要重新交付时，为同一邮箱签发入职链接。</p>
          <ProvisionedCompanyActions companyId={receipt.id} />
        </section>
      )}
    </ConsoleDrawer>
  )
}
