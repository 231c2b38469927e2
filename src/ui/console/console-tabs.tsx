import { Tabs } from '../tabs'
import './console.css'

interface ConsoleTab<Key extends string = string> {
  key: Key
  label: string
  /** The tab holds a problem to look at. */
  alert?: boolean
}

interface ConsoleTabsProps<Key extends string> {
  tabs: readonly ConsoleTab<Key>[]
  active: Key
  onChange(key: Key): void
  label: string
}

const withDot = (label: string) => (
  <>
    {label}
    <i className="kv-tab-dot" />
    <span className="kv-sr">（有问题）</span>
  </>
)

export function ConsoleTabs<Key extends string>({ tabs, ...strip }: ConsoleTabsProps<Key>) {
  return (
    <Tabs {...strip} tabs={tabs.map(({ key, label, alert }) => ({ key, label: alert ? withDot(label) : label }))} />
  )
}
