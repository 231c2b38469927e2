import { useState } from 'react'
import { Button } from '../../button'
import { ConfirmHost, confirmDialog, confirmQuestion } from '../../console/confirm'
import { ConsoleDrawer } from '../../console/console-drawer'
import { ConsoleTabs } from '../../console/console-tabs'
import { MoreMenu, type MoreMenuItem } from '../../console/more-menu'
import { Pill } from '../../console/pill'
import { FormField } from '../../forms/form-field'
import { Input } from '../../forms/input'
import { Checkbox } from '../../forms/toggle'
import { Specimen } from '../section'

const TABS = [
  { key: 'overview', label: '概览' },
  { key: 'computers', label: '电脑', alert: true },
  { key: 'credits', label: '积分' },
]
const PILLS = {
  calm: '正常',
  green: '已生效',
  amber: '即将到期',
  red: '积分用尽',
  blue: '部署中',
  purple: '试用',
} as const

const suspend = () => confirmQuestion('暂停松间陶作？成员将无法登录，数字员工停止工作。\n可以随时恢复。')

export function Section() {
  const [tab, setTab] = useState('overview')
  const [editing, setEditing] = useState(false)
  const items: MoreMenuItem[] = [
    { label: '转移所有者', disabled: true, hint: '企业里还没有别的成员', onSelect() {} },
    { label: '编辑企业', onSelect: () => setEditing(true) },
    '-',
    { label: '暂停企业', danger: true, onSelect: suspend },
  ]

  return (
    <>
      <Specimen name="ConsoleTabs">
        <ConsoleTabs label="企业" tabs={TABS} active={tab} onChange={setTab} />
      </Specimen>
      <Specimen name="Pill">
        {Object.entries(PILLS).map(([tone, text]) => (
          <Pill key={tone} tone={tone as keyof typeof PILLS}>
            {text}
          </Pill>
        ))}
        <Pill tone="gray" dot={false}>
          v0.18.7
        </Pill>
      </Specimen>
      <Specimen name="MoreMenu, ConsoleDrawer, confirmDialog">
        <MoreMenu label="更多操作" items={items} />
        <Button onClick={suspend}>暂停</Button>
        <Button onClick={() => confirmDialog({ title: '重新发送邀请？', danger: false, focusCancel: true })}>
          重发
        </Button>
      </Specimen>
      {editing && <Editor onClose={() => setEditing(false)} />}
      <ConfirmHost />
    </>
  )
}

function Editor({ onClose }: { onClose(): void }) {
  const [busy, setBusy] = useState(false)
  const footer = (
    <>
      <MoreMenu label="其他" items={[{ label: '暂停企业', danger: true, onSelect: suspend }]} />
      <Button variant="primary" busy={busy} onClick={onClose}>
        保存
      </Button>
    </>
  )
  return (
    <ConsoleDrawer title="编辑企业" sub="松间陶作 · songjian" busy={busy} footer={footer} onClose={onClose}>
      <Checkbox label="正在保存" checked={busy} onCheckedChange={setBusy} />
      <FormField label="企业名称" hint="成员在邀请和登录页看到的名字。">
        <Input defaultValue="松间陶作" />
      </FormField>
      <FormField label="标识" hint="小写字母、数字和连字符。" error="这个标识已被占用">
        <Input defaultValue="songjian" />
      </FormField>
    </ConsoleDrawer>
  )
}
