import { type KeyboardEvent, useId, useRef, useState } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { comboboxInitialIndex } from '@/core/rules/option-lists'
import { IconButton } from '../button'
import { joinClassNames } from '../class-names'
import { ChevronDownIcon } from '../icons'
import { runKeyAction } from '../keyboard'
import { preloadPopover } from '../layers/popover'
import { useFieldAria } from './field-context'
import { OptionList, optionId, type SelectOption } from './option-list'

interface ComboboxProps {
  value: string
  options: readonly SelectOption[]
  onValueChange: (value: string) => void
  placeholder?: string
  searchPlaceholder?: string
  emptyText?: string
  ariaLabel?: string
  className?: string
  /** Offers what was typed as a last entry, labelled by `customLabel`. */
  allowCustom?: boolean
  customLabel?: (text: string) => string
}

function entriesFor(query: string, { options, allowCustom, customLabel }: ComboboxProps) {
  const text = query.trim()
  const wanted = text.toLowerCase()
  const matches = options.filter(({ label, hint = '', alias = '' }) =>
    [label, hint, alias].some((each) => each.toLowerCase().includes(wanted)),
  )
  const isNew = allowCustom && text !== '' && !options.some(({ value }) => value.toLowerCase() === wanted)
  const custom: SelectOption[] = isNew ? [{ value: text, label: customLabel?.(text) ?? text }] : []
  return { matches, entries: [...matches, ...custom] }
}

/** A select that one can type into. */
export function Combobox(props: ComboboxProps) {
  const { value, options, onValueChange, ariaLabel, className, allowCustom } = props
  const t = useBaseTranslate()
  const id = useId()
  const fieldAria = useFieldAria()
  const input = useRef<HTMLInputElement>(null)
  const [field, setField] = useState<HTMLElement | null>(null)
  // Present while the list is open. Until the person moves it, the active entry follows the query.
  const [search, setSearch] = useState<{ query: string; movedTo?: number } | null>(null)
  const query = search?.query ?? ''
  // A press elsewhere closes the list before the field is left.
  const typed = useRef('')
  const { matches, entries } = entriesFor(query, props)
  const active = Math.min(search?.movedTo ?? comboboxInitialIndex(matches, value, query), entries.length - 1)
  const selected = options.find((option) => option.value === value)

  const open = () => setSearch((current) => current ?? { query: '' })
  const close = () => setSearch(null)
  const activate = (index: number) => setSearch({ query, movedTo: Math.max(0, index) })

  function pick(index: number) {
    const entry = entries[index]
    if (!entry || entry.disabled) return
    typed.current = ''
    onValueChange(entry.value)
    close()
    input.current?.blur()
  }

  /** Where own values are allowed, whoever typed one and pressed "Save" would save the old one. */
  function leave() {
    const text = typed.current.trim()
    typed.current = ''
    if (allowCustom && text) {
      const isMeant = (name: string) => name.toLowerCase() === text.toLowerCase()
      const named = options.find(({ value, label, disabled }) => !disabled && (isMeant(value) || isMeant(label)))
      if (named || entriesFor(text, props).matches.length === 0) onValueChange(named?.value ?? text)
    }
    close()
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Escape') typed.current = ''
    runKeyAction(
      event,
      search
        ? { ArrowDown: () => activate(active + 1), ArrowUp: () => activate(active - 1), Enter: () => pick(active) }
        : { ArrowDown: open, ArrowUp: open, Enter: open },
    )
  }

  function toggle() {
    if (search) return leave()
    input.current?.focus()
    open()
  }

  const placeholder = props.placeholder ?? t('combobox.select')
  return (
    <div ref={setField} className={joinClassNames('kv-input kv-chooser', className)} onPointerEnter={preloadPopover}>
      <input
        ref={input}
        id={id}
        role="combobox"
        autoComplete="off"
        {...fieldAria}
        aria-label={ariaLabel}
        aria-autocomplete="list"
        aria-expanded={search !== null}
        aria-controls={search ? `${id}-listbox` : undefined}
        aria-activedescendant={search && active >= 0 ? optionId(id, active) : undefined}
        value={search ? query : (selected?.label ?? value)}
        placeholder={search ? (props.searchPlaceholder ?? t('combobox.search')) : placeholder}
        onFocus={open}
        onMouseDown={open}
        onBlur={leave}
        onKeyDown={onKeyDown}
        onChange={({ target }) => {
          typed.current = target.value
          setSearch({ query: target.value })
        }}
      />
      {!search && selected?.hint && <small className="kv-cut">{selected.hint}</small>}
      <IconButton
        label={t('combobox.toggleMenu')}
        tabIndex={-1}
        onMouseDown={(event) => event.preventDefault()}
        onClick={toggle}
      >
        <ChevronDownIcon className="kv-chevron" />
      </IconButton>
      {search && field && (
        <OptionList
          id={`${id}-listbox`}
          fieldId={id}
          aria-label={ariaLabel ?? placeholder}
          anchor={field}
          options={entries}
          value={value}
          active={active}
          emptyText={props.emptyText ?? t('combobox.noMatches')}
          onActivate={activate}
          onPick={pick}
          onClose={close}
        />
      )}
    </div>
  )
}
