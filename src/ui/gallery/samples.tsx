import { useStatusToast } from '@/core/stores/status-toast'
import type { SelectOption } from '../forms/option-list'
import { IconBellOff, IconLogOut, IconPen, IconPin, IconUsers } from '../icons'
import type { ContextMenuItem } from '../layers/menu-item'
import { askText } from '../layers/prompts'
import { useSample } from './section'

/** Shows what a widget reported. */
export const report = (outcome: unknown) => useStatusToast.getState().show(String(outcome), 'neutral')

export function useSampleOptions(): SelectOption[] {
  const sample = useSample()
  return [
    { value: 'design', label: sample('Design', '设计'), hint: sample('4 people', '4 人') },
    { value: 'legal', label: sample('Legal', '法务'), disabled: true },
    { value: 'sales', label: sample('Sales', '销售'), hint: sample('12 people', '12 人') },
    { value: 'support', label: sample('Support', '客服') },
  ]
}

/** One list of actions, which every kind of menu draws. */
export function useSampleActions(): ContextMenuItem[] {
  const sample = useSample()
  const action = (label: string) => ({ label, onSelect: () => report(label) })
  return [
    { ...action(sample('Pin', '置顶')), icon: <IconPin />, hint: '⌘P' },
    {
      label: sample('Mute', '免打扰'),
      icon: <IconBellOff />,
      submenu: [action(sample('For an hour', '1 小时')), action(sample('Until tomorrow', '到明天'))],
    },
    { label: sample('Add members', '添加成员'), icon: <IconUsers />, disabled: true },
    {
      label: sample('Rename', '重命名'),
      icon: <IconPen />,
      onSelect: () => askText({ message: sample('Name', '名称'), required: true }).then(report),
    },
    { ...action(sample('Leave group', '退出群聊')), icon: <IconLogOut />, destructive: true, separated: true },
  ]
}
