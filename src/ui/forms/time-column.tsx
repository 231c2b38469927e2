import { type KeyboardEvent, useId } from 'react'
import { pad2 } from '@/core/format/time'
import { runKeyAction } from '../keyboard'
import { reveal } from '../reveal'
import { optionId } from './option-list'

interface TimeColumnProps {
  label: string
  values: readonly number[]
  value: number
  onPick: (value: number) => void
}

export function TimeColumn({ label, values, value, onPick }: TimeColumnProps) {
  const id = useId()

  function onKeyDown(event: KeyboardEvent) {
    const goTo = (index: number) => () => onPick(values.at(index % values.length) ?? value)
    const at = values.indexOf(value)
    runKeyAction(event, { ArrowUp: goTo(at - 1), ArrowDown: goTo(at + 1), Home: goTo(0), End: goTo(-1) })
  }

  return (
    <div className="kv-picker-time">
      <small id={id}>{label}</small>
      <div
        role="listbox"
        tabIndex={0}
        aria-labelledby={id}
        aria-activedescendant={optionId(id, value)}
        onKeyDown={onKeyDown}
      >
        {values.map((each) => (
          <button
            key={each}
            ref={each === value ? reveal : undefined}
            id={optionId(id, each)}
            type="button"
            role="option"
            tabIndex={-1}
            aria-selected={each === value}
            onFocus={({ currentTarget }) => currentTarget.parentElement?.focus()}
            onClick={() => onPick(each)}
          >
            {pad2(each)}
          </button>
        ))}
      </div>
    </div>
  )
}
