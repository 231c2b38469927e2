// What an employee is given beyond its template, may teach itself, and must do without.
import { useState } from 'react'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import type { SkillPack, SkillPackMount } from '@/core/api/platform/templates'
import { toggled } from '@/core/rules/lists'
import { oneOf } from '@/core/rules/values'
import { Button } from '@/ui/button'
import { ChoiceField } from '@/ui/console/fields'
import { Toggle } from '@/ui/forms/toggle'
import { ignoreLatePresses } from '@/ui/layers/stray-presses'
import { PlatformAdminApi } from '../../api'
import { ConsoleForm, SubmitRow } from '../../shared/form'
import { useAction, useLoad } from '../../shared/hooks'
import { lines, RecordTable } from '../../shared/records'
import { LoadState, Outcome, SmallButton } from '../../shared/widgets'
import { RadioCards } from '../parts'
import { newestOf, useChoice, useDraft } from '../use-draft'

interface PanelProps {
  employee: PlatformEmployee
  onSaved(): void
}

const packKey = ({ id, version }: SkillPack) => `${id}@${version}`

export function SkillPackMounts({ employee: { id }, onSaved }: PanelProps) {
  const action = useAction()
  const packs = useLoad(PlatformAdminApi.skillPacks, [])
  const mounted = useLoad(() => PlatformAdminApi.employeeSkillPacks(id), [id])
  const [choice, setChoice] = useState('')
  const offered = packs.data?.packs.filter(({ status }) => status === 'active') ?? []
  const chosen = offered.find((pack) => packKey(pack) === choice)

  async function change(label: string, work: () => Promise<unknown>, notice: string) {
    if (!(await action.run(label, () => work().then(mounted.reload), notice))) return
    if (label === 'mount-pack') setChoice('')
    onSaved()
  }
  const mount = (pack: SkillPack) =>
    change(
      'mount-pack',
      () => PlatformAdminApi.mountSkillPack(id, { packId: pack.id, packVersion: pack.version, sourceKind: 'manual' }),
      `已挂载能力包 ${pack.id} v${pack.version}。`,
    )
  const unmount = ({ packId, sourceKind, sourceRef }: SkillPackMount) =>
    change(
      `unmount:${packId}`,
      () => PlatformAdminApi.unmountSkillPack(id, { packId, sourceKind, sourceRef }),
      `已卸载能力包 ${packId}。`,
    )

  return (
    <fieldset disabled={!!action.busy} className="kv-section">
      <p className="kv-hint">给这名员工按需叠加可复用的能力包（不覆盖原有岗位说明和自学习工作法 learned-*）。</p>
      <Outcome of={action} />
      <LoadState of={packs} />
      <ChoiceField
        label="选择要挂载的能力包"
        none={
          packs.data && offered.length === 0
            ? '暂无已发布的能力包（先去左侧「产品 → 能力包」发布）'
            : '请选择已生效的能力包…'
        }
        disabled={offered.length === 0}
        choices={offered.map((pack) => [packKey(pack), `${pack.name} · v${pack.version}（${pack.id}）`])}
        value={choice}
        onChange={setChoice}
      />
      <div className="kv-actions">
        <Button variant="primary" disabled={!chosen} onClick={() => chosen && mount(chosen)}>
          {action.busy === 'mount-pack' ? '挂载中…' : '挂载能力包'}
        </Button>
      </div>
      <LoadState of={mounted} loading="正在读取已挂载能力包…" />
      {mounted.data && (
        <RecordTable
          label="已挂载的能力包"
          rowsRef={ignoreLatePresses}
          rows={mounted.data.mounts}
          rowKey={({ packId, sourceKind, sourceRef }) => JSON.stringify([packId, sourceKind, sourceRef])}
          empty={<p className="kv-hint">当前尚未挂载任何能力包。</p>}
          columns={[
            { key: 'pack', head: '能力包', cell: (row) => lines(<b>{row.packId}</b>, `v${row.packVersion}`) },
            {
              key: 'source',
              head: '来源',
              cell: (row) => (row.sourceKind === 'connector_binding' ? '连接器自动挂载' : '手动挂载'),
            },
            {
              key: 'files',
              head: '写入技能文件',
              cell: (row) =>
                row.installedPaths.map((path) => (
                  <code key={path} className="block">
                    {path}
                  </code>
                )),
            },
            {
              key: 'unmount',
              head: '操作',
              cell: (row) => <SmallButton onClick={() => unmount(row)}>卸载</SmallButton>,
            },
          ]}
        />
      )}
    </fieldset>
  )
}

const LearningModeOptions = [
  { value: 'inherit', title: '跟随企业与模板默认', description: '不单独覆盖，按企业和模板的默认学习策略执行。' },
  {
    value: 'confirm_only',
    title: '仅人工确认（confirm_only）',
    description: '允许员工提炼新工作法，但必须经带教人点击卡片确认后才生效。',
  },
  {
    value: 'disabled',
    title: '关闭学习（disabled）',
    description: '禁止提炼新工作法并停用已有自学习方法，适合强合规岗位。',
  },
] as const

export function LearningModePanel({ employee: { id, learningMode }, onSaved }: PanelProps) {
  const saved = oneOf(['confirm_only', 'disabled'] as const, learningMode, 'inherit')
  const { action, choice: mode, dirty, choose } = useChoice(saved)

  async function save() {
    const send = () => PlatformAdminApi.setEmployeeLearningMode(id, mode === 'inherit' ? null : mode)
    if (await action.run('learning-mode', send, '已保存员工学习模式。')) onSaved()
  }

  return (
    <ConsoleForm label="工作方法学习模式" busy={!!action.busy} onSubmit={save}>
      <p className="kv-hint">控制这名员工是否可以在日常协作中总结和沉淀自己的工作方法（learned-*）。</p>
      <Outcome of={action} />
      <RadioCards
        label="员工学习模式"
        name={`learning-mode:${id}`}
        options={[...LearningModeOptions]}
        value={mode}
        onChange={choose}
      />
      <SubmitRow disabled={!dirty}>{action.busy ? '保存中…' : '保存学习模式'}</SubmitRow>
    </ConsoleForm>
  )
}

const DisableableTools = {
  web: '公网网页搜索与抓取（web）',
  browser: '浏览器（browser）',
  bash: '命令行（bash）',
  image: '生成图片（image）',
  memory: '服务端记忆（memory）',
}

const switchedOff = ({ disabledTools = [] }: PlatformEmployee) => ({ tools: disabledTools })

export function DisabledToolsPanel({ companyId, employee, onSaved }: PanelProps & { companyId: string }) {
  const action = useAction()
  const { fields, over, edit } = useDraft(switchedOff(employee))
  const { tools } = fields

  async function save() {
    async function send() {
      const newest = switchedOff(await newestOf(companyId, employee))
      await PlatformAdminApi.setEmployeeDisabledTools(employee.id, over(newest).tools)
    }
    if (await action.run('disabled-tools', send, '已保存持久化工具收窄设置。')) onSaved()
  }

  return (
    <ConsoleForm label="持久化工具收窄" busy={!!action.busy} onSubmit={save}>
      <p className="kv-hint">勾选要长期关闭的工具能力；底座升级时保持关闭，仅表示关闭所选工具本身。</p>
      <Outcome of={action} />
      <div className="kv-console-fields kv-two-fields gap-2">
        {Object.entries(DisableableTools).map(([tool, label]) => (
          <Toggle
            key={tool}
            label={label}
            checked={tools.includes(tool)}
            onCheckedChange={(off) => edit({ tools: toggled(tools, tool, off) })}
          />
        ))}
      </div>
      <SubmitRow>{action.busy ? '保存中…' : '保存工具收窄'}</SubmitRow>
    </ConsoleForm>
  )
}
