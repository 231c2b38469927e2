import { useId, useState } from 'react'
import type { ContractEntitlement } from '@/core/api/company/entitlement'
import { entitlementProblems, MAX_UPLOAD_LIMIT_MB, MIN_UPLOAD_LIMIT_MB } from '@/core/rules/platform/entitlement'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { ChoiceField, TextField } from '@/ui/console/fields'
import { submitting } from '@/ui/forms/submitting'
import { InfoNote } from '@/ui/info-note'
import { reveal } from '@/ui/reveal'
import { DataTable } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import { FormProblems } from '../shared/form'
import { useAction } from '../shared/hooks'
import { ContractStatusLabels } from '../shared/labels'
import { useFields } from '../shared/use-fields'
import { Outcome } from '../shared/widgets'
import {
  changedFields,
  draftOf,
  EntitlementFieldLabels,
  formatEntitlementValue,
  monthlyCreditsText,
  termsOf,
} from './entitlement-fields'
import { PeriodFields, SeatFields } from './terms-fields'
import type { CompanyTabProps } from './use-company'

export function EntitlementForm({ companyId, detail, closePanel, onChanged }: CompanyTabProps) {
  const formId = useId()
  const [current, setCurrent] = useState(detail.entitlement)
  const [step, setStep] = useState<'edit' | 'review' | 'moved'>('edit')
  const form = useFields(
    () => draftOf(current),
    () => setStep('edit'),
  )
  const { busy, error, run } = useAction()
  const terms = termsOf(form.fields)
  const problems = entitlementProblems(terms)
  const reviewing = step !== 'edit'
  const blocked = problems.length > 0 || (reviewing && changedFields(current, terms).length === 0)

  /** The contract is replaced whole, so a stale copy would undo what someone else has written since. */
  async function write() {
    const { entitlement: newest } = await PlatformAdminApi.company(companyId)
    if (changedFields(current, newest).length > 0) {
      setCurrent(newest)
      setStep('moved')
    } else {
      await PlatformAdminApi.putEntitlement(companyId, terms)
      closePanel()
    }
    onChanged()
  }

  async function submit() {
    if (!reviewing) setStep('review')
    else if (!(await run('save', write))) setStep('edit')
  }

  const footer = (
    <>
      <FormProblems problems={problems} />
      {reviewing && (
        <Button disabled={!!busy} onClick={() => setStep('edit')}>
          再改改
        </Button>
      )}
      <Button type="submit" form={formId} variant="primary" disabled={blocked} busy={!!busy}>
        {busy ? '保存中…' : reviewing ? '确认写入' : '查看改动并保存'}
      </Button>
    </>
  )
  return (
    <ConsoleDrawer
      wide
      title={current ? '编辑合同权益' : '补写合同权益'}
      sub={detail.company.name}
      busy={!!busy}
      footer={footer}
      onClose={closePanel}
    >
      <form
        id={formId}
        className="kv-console-form"
        data-unsaved={changedFields(termsOf(draftOf(current)), terms).length > 0 || undefined}
        onSubmit={submitting(submit)}
      >
        <p className="kv-hint">
          保存会整行替换这家企业的权益。表单已载入当前值，只改你要改的字段即可；清空某个字段就是把它真的清掉。
        </p>
        <Outcome of={{ error }} />
        <fieldset disabled={!!busy} className="kv-console-fields">
          <PeriodFields form={form} />
          <SeatFields form={form} />
          <TextField
            label="单文件上传上限（MB）"
            type="number"
            min={MIN_UPLOAD_LIMIT_MB}
            max={MAX_UPLOAD_LIMIT_MB}
            placeholder="默认 25"
            {...form.field('maxUploadBytes')}
          />
          <ChoiceField label="合同状态" choices={ContractStatusLabels} {...form.field('status')} />
          <TextField
            label="待认领负责人邮箱"
            className="col-span-full"
            type="email"
            {...form.field('pendingOwnerEmail')}
          />
        </fieldset>
        <p className="kv-hint">
          {`负责人已认领时这里本来就是空的。若还没认领，请保留原邮箱：清空后邀请链接将无法把对方设为企业负责人。平台模型席位 ${terms.seatsPlatformModel || 0} 席，对应每月赠送积分 ${monthlyCreditsText(terms.seatsPlatformModel)}。托管电脑席位留空表示不计数；填了数就限制托管电脑上的在岗员工数（数员工，不数机器），目前只计数、不收主机费。合同状态目前只作记录，不是业务冻结开关。`}
        </p>
        {step === 'moved' && (
          <InfoNote role="alert" tone="warn">
            合同刚被改过，尚未写入。下面是与最新内容的对比，请重新核对。
          </InfoNote>
        )}
        {reviewing && <Changes key={step} current={current} terms={terms} />}
      </form>
    </ConsoleDrawer>
  )
}

function Changes({ current, terms }: { current: ContractEntitlement | null; terms: ContractEntitlement }) {
  const fields = changedFields(current, terms)
  return (
    <section ref={reveal} aria-live="polite">
      {fields.length > 0 && <h3 className="kv-row-title">即将写入以下改动：</h3>}
      <DataTable
        label="即将写入以下改动："
        rows={fields}
        rowKey={(field) => field}
        empty="没有任何字段发生变化，无需保存。"
        columns={[
          { key: 'field', head: '字段', cell: (field) => EntitlementFieldLabels[field] },
          {
            key: 'now',
            head: '当前',
            cell: (field) => (current ? formatEntitlementValue(field, current[field]) : '（尚无权益行）'),
          },
          { key: 'next', head: '改为', cell: (field) => <b>{formatEntitlementValue(field, terms[field])}</b> },
        ]}
      />
    </section>
  )
}
