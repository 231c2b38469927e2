import type { MouseEvent, ReactNode } from 'react'
import { optionId } from '../forms/option-list'
import { reveal } from '../reveal'
import { RowText } from '../row-text'
import type { Suggestions } from './use-suggestions'
import './suggestion-list.css'

/** For a press that must leave the focus, and a phone's keyboard, where they are. */
export const keepFocus = (event: MouseEvent) => event.preventDefault()

export interface SuggestionRow {
  key: string
  face: ReactNode
  title: string
  hint: string
  aside?: string
}

interface SuggestionListProps<Item> {
  suggestions: Suggestions<Item>
  label: string
  /** Without it the list hangs below its field, and shows no heading. */
  above?: boolean
  row(item: Item): SuggestionRow
}

export function SuggestionList<Item>({ suggestions, label, above, row }: SuggestionListProps<Item>) {
  const { id, open, items, active, setActive, pick } = suggestions
  if (!open) return null
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus in the field
    <div className="kv-popover kv-suggestions" data-above={above} onMouseDown={keepFocus}>
      {above && <p className="kv-cut">{label}</p>}
      <div id={id} role="listbox" aria-label={label} tabIndex={active < 0 ? -1 : 0}>
        {items.map((item, index) => {
          const { key, face, title, hint, aside } = row(item)
          return (
            <button
              key={key}
              ref={index === active ? reveal : undefined}
              id={optionId(id, index)}
              type="button"
              role="option"
              tabIndex={-1}
              aria-selected={index === active}
              // Not on entering: the list may open, or scroll, under a resting pointer.
              onMouseMove={() => index === active || setActive(index)}
              onClick={() => pick(item)}
            >
              <span aria-hidden>{face}</span>
              <RowText title={title} meta={hint} />
              {aside && <small>{aside}</small>}
            </button>
          )
        })}
      </div>
    </div>
  )
}
