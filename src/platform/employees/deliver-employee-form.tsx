import { useId, useState } from 'react'
import type { PlatformCompanyDetail } from '@/core/api/platform/companies'
import type { BlueprintVersion, CompanyBlueprintAccess } from '@/core/api/platform/templates'
import type { ParamValues } from '@/core/rules/platform/blueprint-versions'
import { hasDedicatedBrowser, runtimeOn } from '@/core/rules/platform/delivery'
import { Button, LinkButton } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { AreaField, ChoiceField, TextField } from '@/ui/console/fields'
import { InfoNote } from '@/ui/info-note'
import { PlatformAdminApi } from '../api'
import { ConsoleForm } from '../shared/form'
import { useAction } from '../shared/hooks'
import { runtimeLocationLabel } from '../shared/labels'
import { useFields } from '../shared/use-fields'
import { Outcome } from '../shared/widgets'
import { type DeliveryChoices, planDelivery } from './delivery-plan'
import { ModelSourceLabels } from './employee-texts'
import { ComputerField } from './parts'
import { deliverableTemplates, versionKey } from './template/offers'
import { TemplateParamFields } from './template/param-fields'

const newDeliveryRequestId = () => `ui-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}`
const needsBrowser = (template: BlueprintVersion | undefined) => template?.runtimeProfile?.imageVariant === 'browser'

interface DeliveryProps {
  detail: PlatformCompanyDetail
  access: CompanyBlueprintAccess
  initialComputerId?: string
  onDone(message: string): void
  onClose(): void
}

export function DeliverEmployeeForm(props: DeliveryProps) {
  const { detail, access, initialComputerId = '', onDone, onClose } = props
  const action = useAction()
  const formId = useId()
  const { fields, edit, field } = useFields<DeliveryChoices>(() => {
    const proposed = detail.computers.find(({ id, revokedAt }) => id === initialComputerId && !revokedAt)
    const runtime = proposed ? runtimeOn(proposed.kind) : ''
    const source = deliverableTemplates(access)[0]?.runtimeProfile?.modelSource?.[0] ?? 'byok'
    return { template: '', name: '', runtime, computerId: initialComputerId, source, role: '', jobDescription: '' }
  })
  const [values, setValues] = useState<ParamValues>({})
  const [requestId, setRequestId] = useState(newDeliveryRequestId)
  const plan = planDelivery(detail, access, fields, values)
  const { template, runtime, source, computers, order } = plan

  const submit = () =>
    order &&
    action.run('deliver', async () => {
      const { replayed } = await PlatformAdminApi.createEmployee(detail.company.id, { ...order, requestId })
      onDone(replayed ? '该请求号此前已经开通过同一名员工，本次没有重复占用席位。' : `已交付「${order.name}」。`)
    })

  const templateLabel = (each: BlueprintVersion) =>
    `${each.name} · v${each.version}${access.pins?.[each.id] ? '（企业锁定版本）' : ''}${needsBrowser(each) ? '（用浏览器）' : ''}`

  const footer = (
    <>
      {plan.problems.length > 0 && (
        <ul aria-live="polite" className="kv-note pl-7">
          {plan.problems.map((text) => (
            <li key={text}>{text}</li>
          ))}
        </ul>
      )}
      <Button type="submit" form={formId} variant="primary" disabled={!order || !!action.busy}>
        {action.busy ? '开通中…' : '确认交付'}
      </Button>
    </>
  )
  return (
    <ConsoleDrawer
      wide
      title="交付数字员工"
      sub={detail.company.name}
      busy={!!action.busy}
      footer={footer}
      onClose={onClose}
    >
      <ConsoleForm id={formId} label="交付数字员工" busy={!!action.busy} onSubmit={submit}>
        <div className="kv-console-fields kv-two-fields">
          <ChoiceField
            label="模板"
            none={template ? undefined : '无可用模板'}
            disabled={!template}
            choices={plan.templates.map((each) => [versionKey(each), templateLabel(each)])}
            value={template ? versionKey(template) : ''}
            onChange={(key) => edit({ template: key })}
          />
          <TextField label="员工名称" required maxLength={200} placeholder="客户看到的名字" {...field('name')} />
          <ChoiceField
            label="运行位置"
            disabled={plan.runtimes.length < 2}
            choices={[...new Set([...plan.runtimes, runtime])].map((each) => [each, runtimeLocationLabel(each)])}
            value={runtime}
            onChange={(chosen) => chosen !== runtime && edit({ runtime: chosen, computerId: '' })}
          />
          <ComputerField
            offered={computers}
            none={computers.all.length > 0 ? '请选择可分配电脑' : '暂无可分配电脑'}
            hint={
              computers.hiddenExclusiveCount > 0 &&
              `已自动隐藏 ${computers.hiddenExclusiveCount} 台已被独占的独立虚拟机/专用电脑。`
            }
            tagOf={
              needsBrowser(template)
                ? (each) => (hasDedicatedBrowser(each.detectedEngines) ? '有专用浏览器' : '无专用浏览器')
                : undefined
            }
            disabled={computers.all.length === 0}
            value={plan.computer?.id ?? ''}
            onValueChange={(computerId) => edit({ computerId })}
          />
          <ChoiceField
            label="模型来源"
            disabled={plan.sources.length < 2}
            choices={[...new Set([...plan.sources, source])].map((each) => [each, ModelSourceLabels[each]])}
            value={source}
            onChange={(chosen) => edit({ source: chosen })}
          />
          {template?.runtimeProfile?.generalBase && (
            <>
              <TextField
                label="岗位名称（可选）"
                maxLength={200}
                placeholder={template.roleTemplate || '例如：采购跟单'}
                {...field('role')}
              />
              <AreaField
                label="岗位说明（可选，企业管理员后续可直接修改）"
                className="col-span-full"
                rows={3}
                maxLength={4000}
                placeholder="简述日常职责、要用的系统和规则"
                {...field('jobDescription')}
              />
            </>
          )}
        </div>
        <TemplateParamFields
          legend="模板参数：会填进这名员工的提示词和 Skill 里，只填非敏感的文字（凭据走企业连接）。"
          parameters={template?.parameters ?? []}
          members={detail.members}
          values={values}
          onChange={(change) => setValues({ ...values, ...change })}
        />
        <div className="kv-hint kv-ruled">
          <p>
            请求号 <code>{requestId}</code> 是这名员工的幂等键：同一个号重试只会得到同一名员工。
            <LinkButton onClick={() => setRequestId(newDeliveryRequestId())}>
              换一个请求号（确认这是另一名员工时才用）
            </LinkButton>
          </p>
          <p>
            平台交付的员工创建时一律锁定配置，客户改不了模板控制的字段；需要放开时在下面员工行的「配置」里解锁。
            {runtime === 'hosted_byoa' && '平台托管只能使用平台模型。'}
          </p>
        </div>
        {plan.advisories.map((text) => (
          <InfoNote key={text} tone="warn">
            {text}
          </InfoNote>
        ))}
        <Outcome of={{ error: action.error && `${action.error}\u3000修正后可用同一个请求号重试，不会重复占席位。` }} />
      </ConsoleForm>
    </ConsoleDrawer>
  )
}
