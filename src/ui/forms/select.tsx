import { type KeyboardEvent, useId, useState } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { nextEnabledIndex } from '@/core/rules/option-lists'
import { joinClassNames } from '../class-names'
import { ChevronDownIcon } from '../icons'
import { runKeyAction } from '../keyboard'
import { preloadPopover } from '../layers/popover'
import { useFieldAria } from './field-context'
import { OptionList, optionId, type SelectOption } from './option-list'

interface SelectProps<Value extends string> {
  value: Value | ''
  options: readonly SelectOption<Value>[]
  onValueChange: (value: Value) => void
  id?: string
  ariaLabel?: string
  disabled?: boolean
  inputSize?: 'md' | 'sm'
  className?: string
}

export function Select<Value extends string>(props: SelectProps<Value>) {
  const { value, options, onValueChange, ariaLabel, disabled, inputSize, className } = props
  const t = useBaseTranslate()
  const fieldAria = useFieldAria()
  const generatedId = useId()
  const id = props.id ?? generatedId
  const [field, setField] = useState<HTMLElement | null>(null)
  const selected = options.findIndex((option) => option.value === value)
  // While the list is open: the active option, which holds only as long as the selected one stays the same.
  const [cursor, setCursor] = useState<{ index: number; selected: number } | null>(null)
  const open = cursor !== null && !disabled
  const active = cursor?.selected === selected ? cursor.index : selected

  const activate = (index: number) => setCursor({ index, selected })
  const close = () => setCursor(null)

  function pick(index: number) {
    const option = options[index]
    if (!option || option.disabled) return
    if (!option.more) close()
    onValueChange(option.value)
  }

  function onKeyDown(event: KeyboardEvent) {
    const confirm = () => (open ? pick(active) : activate(selected))
    runKeyAction(event, {
      ArrowDown: () => activate(open ? nextEnabledIndex(options, active, 1) : selected),
      ArrowUp: () => activate(open ? nextEnabledIndex(options, Math.max(active, 0), -1) : selected),
      Home: () => activate(nextEnabledIndex(options, -1, 1)),
      End: () => activate(nextEnabledIndex(options, 0, -1)),
      Enter: confirm,
      ' ': confirm,
    })
  }

  return (
    <>
      <button
        ref={setField}
        id={id}
        type="button"
        role="combobox"
        {...fieldAria}
        aria-label={ariaLabel}
        aria-haspopup="listbox"
        aria-expanded={open}
        aria-controls={open ? `${id}-menu` : undefined}
        aria-activedescendant={open && active >= 0 ? optionId(id, active) : undefined}
        disabled={disabled}
        className={joinClassNames('kv-input kv-chooser', inputSize === 'sm' && 'kv-input-small', className)}
        onPointerEnter={preloadPopover}
        onFocus={preloadPopover}
        onBlur={close}
        onKeyDown={onKeyDown}
        // Firefox clicks a button when Space is released, even if its press was prevented.
        onKeyUp={(event) => event.key === ' ' && event.preventDefault()}
        onClick={() => {
          field?.focus()
          if (open) close()
          else activate(selected)
        }}
      >
        <span className={joinClassNames('kv-cut', selected < 0 && !value && 'kv-none')}>
          {options[selected]?.label.trimStart() ?? (value || t('combobox.select'))}
        </span>
        <ChevronDownIcon className="kv-chevron" />
      </button>
      {open && field && (
        <OptionList
          id={`${id}-menu`}
          fieldId={id}
          aria-labelledby={id}
          anchor={field}
          options={options}
          value={value}
          active={active}
          onActivate={activate}
          onPick={pick}
          onClose={close}
        />
      )}
    </>
  )
}
