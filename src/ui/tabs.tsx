import type { KeyboardEvent, ReactNode } from 'react'
import { joinClassNames } from './class-names'

export interface TabItem<Key extends string = string> {
  key: Key
  label: ReactNode
}

interface TabsProps<Key extends string> {
  tabs: readonly TabItem<Key>[]
  active: Key | null
  onChange(key: Key): void
  label?: string
  className?: string
}

/** One tab stop: the arrow keys, Home and End move between the tabs and choose. */
export function Tabs<Key extends string>({ tabs, active, onChange, label, className }: TabsProps<Key>) {
  const stop = tabs.some((tab) => tab.key === active) ? active : tabs[0]?.key

  function move(event: KeyboardEvent<HTMLElement>, from: number) {
    const to = { ArrowLeft: from - 1, ArrowRight: from + 1, Home: 0, End: -1 }[event.key]
    if (to === undefined || event.altKey || event.metaKey) return
    event.preventDefault()
    const next = [...(event.currentTarget.parentElement?.querySelectorAll('button') ?? [])].at(to % tabs.length)
    next?.focus()
    next?.click()
  }

  return (
    <div role="tablist" aria-label={label} className={joinClassNames('kv-tabs', className)}>
      {tabs.map((tab, index) => (
        <button
          key={tab.key}
          type="button"
          role="tab"
          className="kv-tab"
          aria-selected={tab.key === active}
          data-active={tab.key === active}
          tabIndex={tab.key === stop ? 0 : -1}
          onClick={() => onChange(tab.key)}
          onKeyDown={(event) => move(event, index)}
        >
          {tab.label}
        </button>
      ))}
    </div>
  )
}
