import { useState } from 'react'
import type { Named } from '@/core/api/common'
import type { GrantRecord, GrantUnit } from '@/core/api/platform/billing'
import { Button, LinkButton } from '@/ui/button'
import { TextField } from '@/ui/console/fields'
import { submitting } from '@/ui/forms/submitting'
import { Fact, Facts } from '@/ui/page/facts'
import { Fold } from '@/ui/page/fold'
import { PlatformAdminApi } from '../api'
import { useAnswer } from '../shared/hooks'
import { formatBeijingTime, labelIn } from '../shared/labels'
import { LoadState } from '../shared/widgets'

const GrantUnitLabels = { credits: '积分', minutes: '分钟' }
export const GrantKindLabels = {
  monthly: '月度包',
  topup: '加购包',
  booster: '加油包',
  adjustment: '调整',
  test: '测试分钟',
}

export const validityText = ({ validFrom, expiresAt }: { validFrom: string; expiresAt: string }) =>
  `${validFrom} 至 ${expiresAt}（不含）`

export function GrantReceipt({ company, record }: { company: Named; record: GrantRecord }) {
  return (
    <div className="kv-console-form">
      <p role="status" className="kv-note kv-tone-green kv-row-title">
        已入账 {record.amount} {GrantUnitLabels[record.unit]} · {labelIn(GrantKindLabels, record.kind)}
      </p>
      <Facts>
        <Fact label="企业">
          {company.name}
          <small className="kv-row-meta">{company.id}</small>
        </Fact>
        <Fact label="请求号">
          <code>{record.requestId}</code>
        </Fact>
        <Fact label="有效期（北京）">{validityText(record)}</Fact>
        <Fact label="发放时间（北京）">{formatBeijingTime(record.createdAt)}</Fact>
        <Fact label="操作者">{record.grantedBy}</Fact>
        {record.contractRef && <Fact label="合同号">{record.contractRef}</Fact>}
        {record.note && <Fact label="备注">{record.note}</Fact>}
      </Facts>
    </div>
  )
}

interface LookupProps {
  company: Named
  unit: GrantUnit
}

function GrantReceiptLookup({ company, unit }: LookupProps) {
  const [text, setText] = useState('')
  const [id, setId] = useState('')
  const loaded = useAnswer(PlatformAdminApi.grantReceipts, company.id, unit, id)
  const receipts = loaded.data?.receipts

  function ask(wanted: string) {
    setText(wanted)
    if (wanted === id) loaded.reload()
    else setId(wanted)
  }

  return (
    <div className="kv-console-form mt-2">
      <form data-kept className="flex flex-wrap items-end gap-2" onSubmit={submitting(() => ask(text.trim()))}>
        <TextField label="请求号" className="w-80" placeholder="输入完整请求号" value={text} onChange={setText} />
        <Button type="submit">查询回执</Button>
        {id && (
          <Button variant="ghost" onClick={() => ask('')}>
            查看最近发放
          </Button>
        )}
      </form>
      <LoadState of={loaded} loading="正在查询…" />
      {receipts &&
        id &&
        (receipts[0] ? (
          <GrantReceipt company={company} record={receipts[0]} />
        ) : (
          <p className="kv-hint">这家企业没有该请求号的{GrantUnitLabels[unit]}回执。</p>
        ))}
      {receipts && !id && (
        <div>
          <p className="kv-hint">{receipts.length ? '最近 10 笔带请求号的人工发放' : '暂时没有可回查的发放记录。'}</p>
          {receipts.map(({ requestId, amount, validFrom }) => (
            <p key={requestId}>
              <LinkButton onClick={() => ask(requestId)}>{requestId}</LinkButton> · {amount} {GrantUnitLabels[unit]} ·{' '}
              {validFrom}
            </p>
          ))}
        </div>
      )}
    </div>
  )
}

export function GrantReceiptDisclosure(props: LookupProps) {
  const [open, setOpen] = useState(false)
  return (
    <Fold
      summary={`查询${props.unit === 'minutes' ? '历史语音包分钟' : '积分'}发放回执`}
      onToggle={({ currentTarget }) => setOpen(currentTarget.open)}
    >
      {open && <GrantReceiptLookup {...props} />}
    </Fold>
  )
}
