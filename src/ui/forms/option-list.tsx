import { type ComponentProps, Fragment, type ReactNode } from 'react'
import { IconCheck } from '../icons'
import { Popover } from '../layers/popover'
import { reveal } from '../reveal'

export interface SelectOption<Value extends string = string> {
  value: Value
  label: string
  icon?: ReactNode
  hint?: string
  /** Not shown, but a search finds it. */
  alias?: string
  disabled?: boolean
  /** Asks for more options, so choosing it leaves the list open. */
  more?: boolean
  /** A heading over the neighbours that share it. */
  group?: string
}

interface OptionListProps<Value extends string> extends Pick<ComponentProps<'div'>, 'aria-label' | 'aria-labelledby'> {
  id: string
  fieldId: string
  anchor: Element
  options: readonly SelectOption<Value>[]
  value: string
  active: number
  emptyText?: string
  onActivate: (index: number) => void
  onPick: (index: number) => void
  onClose: () => void
}

export const optionId = (fieldId: string, index: number) => `${fieldId}-option-${index}`

/** The open list of a select or a combobox. The focus, and with it every key, stays in the field. */
export function OptionList<Value extends string>(props: OptionListProps<Value>) {
  const { fieldId, options, value, active, emptyText, onActivate, onPick, ...list } = props
  return (
    <Popover role="listbox" keepFocus className="kv-menu kv-options" {...list}>
      {options.map((option, index) => (
        <Fragment key={option.value}>
          {option.group && option.group !== options[index - 1]?.group && (
            <p role="presentation" className="kv-hint px-2.5 pt-2 pb-1">
              {option.group}
            </p>
          )}
          <button
            ref={index === active ? reveal : undefined}
            id={optionId(fieldId, index)}
            type="button"
            role="option"
            tabIndex={-1}
            className="kv-menu-item"
            aria-selected={option.value === value}
            data-active={index === active}
            disabled={option.disabled}
            // Not on entering: the list also moves under a resting pointer while the arrow keys scroll it.
            onMouseMove={() => onActivate(index)}
            onClick={() => onPick(index)}
          >
            {option.icon}
            <span className="kv-cut flex-1 text-left">{option.label}</span>
            {option.hint && option.hint !== option.label && <small className="kv-cut">{option.hint}</small>}
            <IconCheck />
          </button>
        </Fragment>
      ))}
      {options.length === 0 && emptyText && (
        <button type="button" role="option" aria-selected={false} disabled className="kv-menu-item">
          {emptyText}
        </button>
      )}
    </Popover>
  )
}
