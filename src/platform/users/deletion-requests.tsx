import { useState } from 'react'
import type { AccountDeletionRequest, DeletionQueue } from '@/core/api/platform/accounts'
import { path } from '@/core/api/request'
import { useResource } from '@/core/resource'
import { lookUp } from '@/core/rules/values'
import { errorCode } from '@/core/transport/api-error'
import { Button } from '@/ui/button'
import { ChoiceField } from '@/ui/console/fields'
import { Checkbox } from '@/ui/forms/toggle'
import { InfoNote } from '@/ui/info-note'
import { AdminPager } from '@/ui/table/admin-pager'
import { get, post } from '../api/request'
import { describeError } from '../shared/error-catalogue'
import { useAction } from '../shared/hooks'
import { formatDateTime } from '../shared/labels'
import { ErrorBanner, LoadState, SectionCard } from '../shared/widgets'

const DELETION_PAGE_SIZE = 50

const REFUSALS = {
  ownership_transfer_required: '接任人必须是当前有效企业成员，请刷新后重新选择。',
  last_platform_admin: '不能删除最后一名有效的平台管理员，请先完成平台管理交接。',
  platform_admin_allowlist: '请先从平台管理员邮箱名单中移除此邮箱并更新服务配置，再处理删除。',
  account_unavailable: '账号已不可用，请刷新申请列表。',
}

export function AccountDeletionRequests({ onCompleted }: { onCompleted(): void }) {
  const [open, setOpen] = useState(false)
  /** `null` until the queue is first opened: only the count is needed before. */
  const [offset, setOffset] = useState<number | null>(null)
  const address = `/kovra/account-deletion-requests?${offset === null ? 'summary=1' : `offset=${offset}`}`
  const queue = useResource(address, () => get<DeletionQueue>(address))
  const total = queue.data?.total
  if (offset && total !== undefined && offset >= total)
    setOffset(Math.max(0, Math.ceil(total / DELETION_PAGE_SIZE) - 1) * DELETION_PAGE_SIZE)

  function toggle() {
    setOpen(!open)
    setOffset(offset ?? 0)
  }
  function completed() {
    queue.reload()
    onCompleted()
  }

  const buttons = (
    <>
      {(open || !!total) && (
        <Button size="small" aria-expanded={open} onClick={toggle}>
          {open ? '收起申请' : '查看申请'}
        </Button>
      )}
      <Button size="small" variant="ghost" busy={queue.loading} onClick={queue.reload}>
        刷新申请
      </Button>
    </>
  )
  return (
    <SectionCard title={`待处理注销申请${total === undefined ? '' : `（${total}）`}`} extra={buttons}>
      <LoadState of={queue} loading={open ? '正在加载申请…' : undefined} />
      {/* Only hidden while closed, so that what was ticked stays. */}
      {!!total && (
        <div hidden={!open} className={open ? 'kv-section' : undefined}>
          <p className="kv-hint">请在 7 个工作日内核查个人数据、协调必要交接并告知本人。</p>
          {queue.data?.requests?.map((request) => (
            <AccountDeletionReview key={request.id} request={request} onCompleted={completed} />
          ))}
          <AdminPager total={total} pageSize={DELETION_PAGE_SIZE} offset={offset ?? 0} onPage={setOffset} />
        </div>
      )}
    </SectionCard>
  )
}

function AccountDeletionReview({ request, onCompleted }: { request: AccountDeletionRequest; onCompleted(): void }) {
  const { id, name, email, requestedAt, ownedCompanies } = request
  const [review, setReview] = useState({ reviewed: false, notified: false, transfers: {} as Record<string, string> })
  const [step, setStep] = useState<'review' | 'confirm' | 'done'>('review')
  const { busy, error, run } = useAction((failure) => lookUp(REFUSALS, errorCode(failure)) ?? describeError(failure))
  const ready = review.reviewed && review.notified && ownedCompanies.every((company) => review.transfers[company.id])

  function edit(changes: Partial<typeof review>) {
    setReview({ ...review, ...changes })
    setStep('review')
  }
  async function complete() {
    await post(path`/kovra/account-deletion-requests/${id}/complete`, review)
    setStep('done')
    onCompleted()
  }

  return (
    <fieldset aria-label={email} disabled={!!busy || step === 'done'} className="kv-section kv-deletion">
      <p>
        <b>{name}</b> · {email}
        <small className="kv-row-meta">
          申请 {id} · {formatDateTime(requestedAt)}
        </small>
      </p>
      {ownedCompanies.map(({ id, name, successors }) => (
        <ChoiceField
          key={id}
          className="max-w-96"
          label={`企业「${name}」的接任所有者`}
          hint={successors.length === 0 && '请先完成接任成员入职，再刷新申请。'}
          value={review.transfers[id] ?? ''}
          onChange={(userId) => edit({ transfers: { ...review.transfers, [id]: userId } })}
          none="请选择已确认接任的企业成员"
          choices={successors.map((each) => [each.id, `${each.name}（${each.id}）`])}
        />
      ))}
      <Checkbox
        label="已完成个人数据核查、必要的清理及企业交接；依法保留的数据已向本人说明"
        checked={review.reviewed}
        onCheckedChange={(reviewed) => edit({ reviewed })}
      />
      <Checkbox
        label="已向本人告知账号将被删除、访问将撤销，并安排完成确认"
        checked={review.notified}
        onCheckedChange={(notified) => edit({ notified })}
      />
      <ErrorBanner error={error} />
      {step !== 'review' && (
        <InfoNote role="alert" tone="alarm">
          确认删除 {email} 的个人账号？登录和所有企业访问将立即撤销，此操作不可撤销。
        </InfoNote>
      )}
      <div className="kv-actions">
        <Button disabled={!ready} onClick={() => setStep(step === 'review' ? 'confirm' : 'review')}>
          {step === 'review' ? '核查完成，处理删除' : '取消'}
        </Button>
        {step !== 'review' && (
          <Button variant="danger" disabled={!ready} onClick={() => run('complete', complete)}>
            {busy ? '正在处理…' : '确认删除个人账号'}
          </Button>
        )}
      </div>
    </fieldset>
  )
}
