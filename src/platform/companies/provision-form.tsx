import { useId, useState } from 'react'
import type { ProvisionResult } from '@/core/api/platform/companies'
import { FlagLabels, SwitchedFlags } from '@/core/rules/company/flags'
import { DeliveryPlans } from '@/core/rules/platform/flag-catalogue'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { ChoiceField, TextField } from '@/ui/console/fields'
import { Toggle } from '@/ui/forms/toggle'
import { InfoNote } from '@/ui/info-note'
import { Fact } from '@/ui/page/facts'
import { Fold } from '@/ui/page/fold'
import { reveal } from '@/ui/reveal'
import { monthlyCreditsText } from '../company/entitlement-fields'
import { PeriodFields, SeatFields } from '../company/terms-fields'
import { FlagDescriptions } from '../flags/flag-texts'
import { linkTo } from '../routing/navigation'
import { companyRoute } from '../routing/route'
import { ConsoleForm, FormProblems } from '../shared/form'
import { OneTimeSecretDialog } from '../shared/one-time-secret'
import { useFields } from '../shared/use-fields'
import { Outcome } from '../shared/widgets'
import { blankCompany, FIRST_CHOICES, planCompany, withGeneral, withPlan } from './provision-plan'
import { ProvisionedCompanyActions, ProvisionFacts } from './provision-receipts'
import { useProvisioning } from './use-provisioning'

export function CompanyProvisionForm({ onProvisioned, onClose }: { onProvisioned(): void; onClose(): void }) {
  const formId = useId()
  const { requestId, resumed, result, busy, checking, notFound, error, send, lookUp } = useProvisioning(onProvisioned)
  const form = useFields(blankCompany)
  const [choices, setChoices] = useState(FIRST_CHOICES)
  const [judged, setJudged] = useState({ name: false, email: false })
  const [refusals, setRefusals] = useState(0)
  const { terms, flags, nameError, emailError, problems, request } = planCompany(form.fields, choices)
  const { plan, general, sendEmail } = choices
  const judgeAll = () => setJudged({ name: true, email: true })

  function submit() {
    judgeAll()
    if (problems.length > 0) setRefusals(refusals + 1)
    if (request) void send(request)
  }

  const footer = !result && (
    <Button type="submit" form={formId} variant="primary" busy={busy || checking}>
      {busy ? '处理中…' : resumed ? '按原请求号开通' : '确认开通'}
    </Button>
  )
  return (
    <ConsoleDrawer wide title="开通企业" busy={busy} footer={footer} onClose={onClose}>
      {result ? (
        <ProvisionOutcome requestId={requestId} result={result} email={terms.pendingOwnerEmail} onClose={onClose} />
      ) : (
        <ConsoleForm id={formId} busy={busy} onSubmit={submit} onInvalid={judgeAll}>
          {resumed && (
            <div role="status" className="kv-note kv-note-warn">
              <p>
                上次提交的开通请求号 <code>{requestId}</code>。可以查询回执，或用原内容和这个请求号重试。
              </p>
              {notFound && !checking && <p>尚未查到回执。可用原请求号和原内容重试。</p>}
              <div className="kv-actions">
                <Button size="small" busy={checking} onClick={lookUp}>
                  查询此次开通结果
                </Button>
              </div>
            </div>
          )}
          <div className="grid gap-4 sm:grid-cols-2 items-start">
            <TextField
              label="企业名称"
              error={judged.name && nameError}
              required
              maxLength={80}
              placeholder="合同上的企业全称"
              {...form.field('name')}
              onBlur={() => form.isEdited('name') && setJudged({ ...judged, name: true })}
            />
            <TextField
              label="负责人邮箱"
              error={judged.email && emailError}
              type="email"
              required
              placeholder="owner@company.example"
              {...form.field('pendingOwnerEmail')}
              onBlur={() => form.isEdited('pendingOwnerEmail') && setJudged({ ...judged, email: true })}
            />
          </div>
          {/* The browser can't point at an invalid field in a closed section. */}
          <Fold
            summary={`合同日期与编号 · ${terms.periodStart} 至 ${terms.periodEnd}`}
            onInvalid={({ currentTarget }) => currentTarget.setAttribute('open', '')}
          >
            <div className="kv-console-fields mt-2">
              <PeriodFields isNew form={form} />
            </div>
          </Fold>
          <div className="kv-console-fields">
            <SeatFields isNew form={form} />
          </div>
          <p className="kv-hint">{`每月赠送积分 ${monthlyCreditsText(terms.seatsPlatformModel)}（平台模型席位 × ${monthlyCreditsText(1)}），按账期日在北京时间自动生成。成员数指企业能邀请的人类成员，负责人本人占一个，不能为 0。`}</p>
          <ChoiceField
            label="交付方案"
            hint={plan.description}
            value={plan.key}
            choices={DeliveryPlans.map(({ key, label }) => [key, label])}
            onChange={(key) => setChoices(withPlan(choices, key))}
          />
          <Fold summary={`查看和调整 ${SwitchedFlags.length} 项功能开关`}>
            <div className="mt-2 grid gap-2">
              {SwitchedFlags.map((key) => (
                <Toggle
                  key={key}
                  label={FlagLabels[key]}
                  description={`${plan.flags.includes(key) ? '方案开启' : '方案不改 · 沿用开通默认值'} · ${FlagDescriptions[key]}`}
                  checked={flags[key] === true}
                  onCheckedChange={(on) => setChoices({ ...choices, flags: { ...choices.flags, [key]: on } })}
                />
              ))}
            </div>
          </Fold>
          {general && terms.seatsPlatformModel === 0 && (
            <InfoNote tone="warn">平台模型席位为 0。员工无法使用平台模型，也没有每月赠额。</InfoNote>
          )}
          <Toggle
            label="启用开箱通用员工模式（含默认 1 名通用员工准备）"
            description="同步开启「企业自建员工」「岗位工作法」；平台模型由平台模型席位决定，请确保至少 1 个平台模型席位并在开通后备好托管电脑或客户电脑，避免首日无可用电脑。"
            checked={general}
            onCheckedChange={(on) => setChoices(withGeneral(choices, on))}
          />
          <Toggle
            label="发送邀请邮件"
            description="不勾选时不发信，由你人工把下一步显示的邀请链接交给负责人。"
            checked={sendEmail}
            onCheckedChange={(on) => setChoices({ ...choices, sendEmail: on })}
          />
          {/* The button is always in sight, and these may not be. */}
          <div key={refusals} ref={refusals ? reveal : undefined} className="kv-console-form">
            <FormProblems problems={problems} />
            <Outcome of={{ error }} />
            {!resumed && <p className="kv-hint">开通请求号 {requestId}</p>}
          </div>
        </ConsoleForm>
      )}
    </ConsoleDrawer>
  )
}

function ProvisionOutcome({
  requestId,
  result,
  email,
  onClose,
}: {
  requestId: string
  result: ProvisionResult
  email: string | null
  onClose(): void
}) {
  const { id, name, invitation } = result
  return (
    <section aria-label="开通结果" className="kv-console-form">
      <h3 className="kv-card-title">{name} 已开通</h3>
      <InfoNote role="status">企业、合同权益、功能开关与负责人邀请已在同一个事务里写入。</InfoNote>
      <ProvisionFacts requestId={requestId} result={result}>
        {invitation && <Fact label="负责人邮箱">{email}</Fact>}
      </ProvisionFacts>
      {invitation ? (
        <>
          <OneTimeSecretDialog
            title="负责人邀请链接"
            value={invitation.url}
            expiresAt={invitation.expiresAt}
            hint=" 负责人用这个邮箱登录并接受邀请后，会在同一事务里成为企业负责人。"
          />
          <div className="kv-actions">
            <a className="kv-btn" {...linkTo(companyRoute(id))}>
              打开企业页
            </a>
            <Button variant="ghost" onClick={onClose}>
              返回列表
            </Button>
          </div>
        </>
      ) : (
        <>
          <p className="kv-hint">这是已开通企业的回执。原邀请链接只在首次开通时显示，需要重新交付时可到成员页签发。</p>
          <ProvisionedCompanyActions companyId={id} />
        </>
      )}
    </section>
  )
}
