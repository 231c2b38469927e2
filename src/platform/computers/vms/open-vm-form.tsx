import { useState } from 'react'
import type { EmployeeVm, OpenVmRequest, VmHost, VmPowerPolicy } from '@/core/api/platform/computers'
import type { BlueprintVersion, CompanyBlueprintAccess } from '@/core/api/platform/templates'
import { runtimeOn } from '@/core/rules/platform/delivery'
import {
  DEFAULT_IDLE_MINUTES,
  IDLE_MINUTES,
  MAX_MACOS_VMS_PER_HOST,
  macosVmCount,
  remainingBudget,
  VM_BOUNDS,
} from '@/core/rules/platform/vms'
import { lookUp } from '@/core/rules/values'
import { FieldGroup } from '@/ui/forms/form-field'
import { Checkbox } from '@/ui/forms/toggle'
import { ChoiceField, ConsoleForm, SubmitRow, TextField } from '../../shared/form'
import { labelIn, runtimeLocationLabel } from '../../shared/labels'
import { newRequestId } from '../../shared/request-ids'
import { ErrorBanner } from '../../shared/widgets'
import { SoftwareChoice } from './vm-editors'
import { formatVmResources, MacosTemplateStateLabels } from './vm-texts'

/** Of each granted template that runs on such a host, the pinned version or else the newest. */
function templatesFor(
  { kind }: Pick<VmHost, 'kind'>,
  { blueprints, granted, pins = {} }: CompanyBlueprintAccess,
): BlueprintVersion[] {
  const runtime = runtimeOn(kind)
  const fitting = blueprints.filter(
    ({ id, version, status, runtimeProfile }) =>
      granted.includes(id) &&
      status === 'active' &&
      runtimeProfile?.runtimes.includes(runtime) &&
      (lookUp(pins, id) ?? version) === version,
  )
  return fitting.filter(({ id, version }) => !fitting.some((other) => other.id === id && other.version > version))
}

const BLANK = {
  hostId: '',
  os: 'linux' as EmployeeVm['os'],
  templateId: '',
  name: '',
  cpus: '2',
  memoryGib: '4',
  diskGib: '30',
  powerPolicy: 'always_on' as VmPowerPolicy,
  idleMinutes: String(DEFAULT_IDLE_MINUTES),
  source: 'platform' as 'platform' | 'byok',
  software: [] as string[],
  createsAdmin: true,
  username: 'kovra-admin',
  passwordMode: 'generate',
  password: '',
}

interface OpenVmFormProps {
  access: CompanyBlueprintAccess | null
  hosts: VmHost[]
  vms: EmployeeVm[]
  macosEnabled: boolean
  adminEnabled: boolean
  busy: boolean
  error: string | null
  onSubmit(request: OpenVmRequest): void
}

export function OpenVmForm({ access, hosts, vms, macosEnabled, adminEnabled, busy, error, onSubmit }: OpenVmFormProps) {
  const [requestId] = useState(newRequestId)
  const [form, setForm] = useState(BLANK)
  const edit = (change: Partial<typeof BLANK>) => setForm({ ...form, ...change })
  const field = <Key extends keyof typeof BLANK>(key: Key) => ({
    value: form[key],
    onChange: (value: (typeof BLANK)[Key]) => edit({ [key]: value }),
  })

  const usable = hosts.filter(({ reachable, budget }) => reachable && budget)
  const host = usable.find(({ computerId }) => computerId === form.hostId)
  const offersMac = macosEnabled && host?.macos.supported
  const isMac = offersMac && form.os === 'macos'
  const macs = macosVmCount(vms, form.hostId)
  const bounds = VM_BOUNDS[isMac ? 'macos' : 'linux']
  const diskGib = isMac ? String(bounds.diskGib.min) : form.diskGib
  const templates = host && access ? templatesFor(host, access) : []
  const template = templates.find(({ id }) => id === form.templateId)
  const sources = (host?.kind !== 'vps' && template?.runtimeProfile?.modelSource) || []
  const withAdmin = isMac && adminEnabled && form.createsAdmin
  const lacksAdmin = withAdmin && host.reported.adminCredentials !== 1
  const left = host && remainingBudget(host)
  const macTemplate = host?.macos.template

  function chooseSystem(os: EmployeeVm['os']) {
    const raised = (key: 'cpus' | 'memoryGib' | 'diskGib') =>
      String(Math.max(Number(form[key]), VM_BOUNDS.macos[key].min))
    edit(
      os === 'macos'
        ? { os, cpus: raised('cpus'), memoryGib: raised('memoryGib'), diskGib: raised('diskGib') }
        : { os },
    )
  }

  function submit() {
    if (!host || !template) return
    // A template that allows only the company's own account shows no choice.
    const source = sources.length === 1 ? sources[0] : sources.includes(form.source) ? form.source : 'platform'
    edit({ password: '' })
    onSubmit({
      requestId,
      hostComputerId: host.computerId,
      blueprintId: template.id,
      version: template.version,
      name: form.name.trim(),
      cpus: Number(form.cpus),
      memoryMib: Number(form.memoryGib) * 1024,
      diskGib: Number(diskGib),
      providerProfile: source === 'byok' ? null : 'kovra-managed',
      ...(isMac ? { os: 'macos' } : form.software.length > 0 && { software: form.software }),
      ...(form.powerPolicy === 'on_demand' && { powerPolicy: 'on_demand', idleSleepMinutes: Number(form.idleMinutes) }),
      ...(withAdmin && { adminSettings: { username: form.username, password: form.password || undefined } }),
    })
  }

  return (
    <ConsoleForm label="开虚拟机" busy={busy} onSubmit={submit}>
      <ChoiceField
        label="宿主"
        none="请选择宿主"
        {...field('hostId')}
        choices={usable.map(({ computerId, name, kind }) => [computerId, `${name}（${runtimeLocationLabel(kind)}）`])}
      />
      {offersMac && (
        <ChoiceField
          label="系统"
          value={form.os}
          onChange={chooseSystem}
          choices={[
            ['linux', 'Linux'],
            ['macos', `macOS（这台宿主已有 ${macs} / ${MAX_MACOS_VMS_PER_HOST} 台）`, macs >= MAX_MACOS_VMS_PER_HOST],
          ]}
        />
      )}
      <div className="kv-console-fields">
        <ChoiceField
          label="模板"
          disabled={!host}
          none={host ? '请选择模板' : '先选宿主'}
          {...field('templateId')}
          value={template?.id ?? ''}
          choices={templates.map(({ id, name, version }) => [id, `${name} v${version}`])}
        />
        <TextField label="员工名" required maxLength={100} {...field('name')} />
        <TextField label="CPU（核）" type="number" required {...bounds.cpus} {...field('cpus')} />
        <TextField label="内存（GiB）" type="number" required {...bounds.memoryGib} {...field('memoryGib')} />
        <TextField
          label="磁盘（GiB）"
          type="number"
          required
          readOnly={isMac}
          hint={isMac && 'macOS 使用宿主模板的固定 100 GiB 磁盘。'}
          {...bounds.diskGib}
          {...field('diskGib')}
          value={diskGib}
        />
        <ChoiceField
          label="电源策略"
          {...field('powerPolicy')}
          choices={[
            ['always_on', '常驻运行（默认）'],
            ['on_demand', '按需休眠（空闲停机保盘、消息唤醒）'],
          ]}
        />
        {form.powerPolicy === 'on_demand' && (
          <TextField label="空闲停机阈值（分钟）" type="number" required {...IDLE_MINUTES} {...field('idleMinutes')} />
        )}
        {sources.length > 1 && (
          <ChoiceField
            label="模型来源"
            {...field('source')}
            choices={[
              ['platform', '平台模型'],
              ['byok', '企业自备'],
            ]}
          />
        )}
      </div>
      {!isMac && (
        <SoftwareChoice
          legend="另外要装的软件（开通时装好）"
          note="；模板要求的程序（requires.programs）开通时会自动加上。"
          chosen={form.software}
          onChange={(software) => edit({ software })}
        />
      )}
      {isMac && adminEnabled && (
        <FieldGroup
          label="独立运维管理员"
          hint={withAdmin && '账号设置好后，平台管理员和企业的负责人、管理员可以查看密码，用于虚拟机内的系统授权。'}
          error={lacksAdmin && '请先升级宿主运行环境，或取消创建管理员账号。'}
        >
          <Checkbox
            label="创建并保存管理员账号"
            checked={form.createsAdmin}
            onCheckedChange={(createsAdmin) => edit({ createsAdmin })}
          />
          {withAdmin && (
            <div className="kv-console-fields">
              <TextField
                label="管理员账号"
                required
                pattern="[a-z][a-z0-9\-]{2,30}"
                autoComplete="off"
                {...field('username')}
              />
              <ChoiceField
                label="密码设置"
                value={form.passwordMode}
                onChange={(passwordMode) => edit({ passwordMode, password: '' })}
                choices={[
                  ['generate', '自动生成（推荐）'],
                  ['manual', '自己设置密码'],
                ]}
              />
              {form.passwordMode === 'manual' && (
                <TextField
                  label="管理员密码"
                  type="password"
                  required
                  minLength={12}
                  maxLength={128}
                  placeholder="至少 12 个字符"
                  autoComplete="new-password"
                  {...field('password')}
                />
              )}
            </div>
          )}
        </FieldGroup>
      )}
      {host && (
        <p className="kv-hint">{`剩余预算 ${left ? formatVmResources(left) : '—'}；${host.kind === 'vps' ? '平台托管宿主：员工只能用平台模型。' : '客户自有宿主。'}`}</p>
      )}
      {isMac && macTemplate?.state !== 'ready' && (
        <p className="kv-note kv-note-warn">{`这台宿主的 macOS 模板${macTemplate ? labelIn(MacosTemplateStateLabels, macTemplate.state) : '还没建'}：第一台 macOS 虚拟机会先在宿主上用 Apple 官方安装包建模板（约 20 GB 下载），建好后需要宿主负责人在模板窗口里授权一次，之后才会交付员工。`}</p>
      )}
      {usable.length === 0 && <p className="kv-note kv-note-warn">没有在线且设好预算的宿主。</p>}
      <ErrorBanner error={error} />
      <SubmitRow disabled={!template || !form.name.trim() || lacksAdmin}>开通</SubmitRow>
    </ConsoleForm>
  )
}
