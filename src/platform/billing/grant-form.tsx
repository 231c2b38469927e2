import { useEffect, useEffectEvent, useState } from 'react'
import type { Named } from '@/core/api/common'
import type { GrantRecord } from '@/core/api/platform/billing'
import { useResource } from '@/core/resource'
import { beijingDate } from '@/core/rules/billing/beijing-days'
import { creditsToUnits } from '@/core/rules/billing/credits'
import { errorCode } from '@/core/transport/api-error'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { AreaField, ChoiceField, TextField } from '@/ui/console/fields'
import { submitting } from '@/ui/forms/submitting'
import { InfoNote } from '@/ui/info-note'
import { PlatformAdminApi } from '../api'
import type { CompanyTabProps } from '../company/use-company'
import { DayField, SubmitRow } from '../shared/form'
import { type ConsoleAction, useAction } from '../shared/hooks'
import { clearLastRequest, newRequestId, readLastRequest, saveLastRequest } from '../shared/request-ids'
import { useFields } from '../shared/use-fields'
import { ErrorBanner, LoadState, StatusLine } from '../shared/widgets'
import { GrantReceipt } from './grant-receipts'

export function GrantDrawer({ detail: { company }, wallet, closePanel, onChanged }: CompanyTabProps) {
  const action = useAction()
  const [round, setRound] = useState(0)
  return (
    <ConsoleDrawer title="发放积分" sub={company.name} busy={!!action.busy} onClose={closePanel}>
      {!wallet.data && <LoadState of={wallet} loading="正在加载钱包…" />}
      {wallet.data?.enforced === false && <p className="kv-hint">这家企业还没有合同权益，请先补写合同权益。</p>}
      {wallet.data?.enforced && (
        <GrantForm
          key={round}
          company={company}
          action={action}
          onIssued={onChanged}
          onAnother={() => setRound(round + 1)}
        />
      )}
    </ConsoleDrawer>
  )
}

interface GrantFormProps {
  company: Named
  action: ConsoleAction
  onIssued(): void
  onAnother(): void
}

/** The request id is stored before it is sent, and kept until another grant is begun, so nothing is booked twice. */
function GrantForm({ company, action: { busy, error, run, setError }, onIssued, onAnother }: GrantFormProps) {
  const scope = `credit:${company.id}`
  const [kept] = useState(() => readLastRequest(scope))
  const [requestId] = useState(() => kept ?? newRequestId())
  const [failure, setFailure] = useState<{ conflict: boolean } | null>(null)
  const [answer, setAnswer] = useState<GrantRecord | null>(null)
  const { fields, field } = useFields(() => ({
    kind: 'topup',
    credits: '',
    validFrom: beijingDate(),
    expiresAt: '',
    note: '',
  }))
  const checking = kept !== null || failure !== null
  const check = useResource(checking ? `${scope}:${requestId}` : null, () =>
    PlatformAdminApi.grantReceipts(company.id, 'credits', requestId),
  )
  const receipt = answer ?? check.data?.receipts.find((each) => each.requestId === requestId)

  const announce = useEffectEvent(onIssued)
  const bookedId = receipt?.id
  useEffect(() => {
    if (bookedId) announce()
  }, [bookedId])

  async function send() {
    saveLastRequest(scope, requestId)
    try {
      setAnswer(
        (await PlatformAdminApi.grantCredits(company.id, { ...fields, requestId, credits: fields.credits.trim() }))
          .receipt,
      )
      setFailure(null)
    } catch (thrown) {
      setFailure({ conflict: errorCode(thrown) === 'grant_request_conflict' })
      check.reload()
      throw thrown
    }
  }

  function startAnother() {
    clearLastRequest(scope, requestId)
    setError(null)
    onAnother()
  }

  if (receipt) {
    return (
      <div className="kv-console-form">
        {failure?.conflict && (
          <InfoNote role="alert" tone="warn">
            本次修改未入账。请求号对应的内容不同，以下为原申请回执。
          </InfoNote>
        )}
        <GrantReceipt company={company} record={receipt} />
        <div className="kv-actions">
          <Button onClick={startAnother}>发放另一笔积分</Button>
        </div>
      </div>
    )
  }
  if (kept && !failure && !check.data && !check.error)
    return <StatusLine>正在核对请求 {requestId} 的入账结果…</StatusLine>

  const units = creditsToUnits(fields.credits)
  const isAmount = units !== null && (fields.kind === 'topup' ? units > 0n : units !== 0n)
  const expiresLater = fields.expiresAt > fields.validFrom
  const amountRule = `请输入${fields.kind === 'topup' ? '大于' : '不为'} 0 的数字，最多 7 位小数。`
  return (
    <form className="kv-console-form" onSubmit={submitting(() => run('grant', send))}>
      <p className="kv-hint">
        加购与调整按北京时间自然日生效，到期日 0 点失效。
        <br />
        请求号 {requestId}
      </p>
      <ErrorBanner error={error} />
      {checking &&
        (check.error && !check.loading ? (
          <ErrorBanner error={check.error} onRetry={check.reload} />
        ) : (
          <StatusLine>
            {check.loading ? '正在核对入账结果…' : '暂未查到这笔入账。可按原申请内容、用同一请求号重试。'}
          </StatusLine>
        ))}
      <fieldset disabled={!!busy} className="kv-console-fields">
        <ChoiceField label="类型" choices={{ topup: '加购包', adjustment: '调整（可负数）' }} {...field('kind')} />
        {/* Not a number field, which would let "1e3" through. */}
        <TextField
          label="积分"
          error={!isAmount && !/^-?0?\.?$|^-?\d+\.$/.test(fields.credits) && amountRule}
          data-autofocus
          required
          inputMode="decimal"
          autoComplete="off"
          {...field('credits')}
        />
        <DayField label="生效日期" required {...field('validFrom')} />
        <DayField
          label="到期日期（不含）"
          required
          error={fields.expiresAt && !expiresLater && '到期日期必须晚于生效日期。'}
          {...field('expiresAt')}
        />
        <AreaField label="备注" className="col-span-full" rows={3} maxLength={2000} {...field('note')} />
      </fieldset>
      <SubmitRow busy={!!busy} disabled={check.loading || !isAmount || !expiresLater}>
        {busy ? '提交中…' : checking ? '按原请求重试' : '确认发放'}
      </SubmitRow>
    </form>
  )
}
