import type { ReactNode } from 'react'
import { joinClassNames } from './class-names'
import { chooseByArrowKeys } from './keyboard'
import { centreInRow } from './reveal'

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

  return (
    <div role="tablist" aria-label={label} className={joinClassNames('kv-tabs', className)}>
      {tabs.map((tab) => (
        <button
          key={tab.key}
          type="button"
          role="tab"
          className="kv-tab"
          aria-selected={tab.key === active}
          data-active={tab.key === active}
          data-label={typeof tab.label === 'string' ? tab.label : undefined}
          tabIndex={tab.key === stop ? 0 : -1}
          ref={tab.key === active ? centreInRow : undefined}
          onClick={() => onChange(tab.key)}
          onKeyDown={chooseByArrowKeys}
        >
          {tab.label}
        </button>
      ))}
    </div>
  )
}
