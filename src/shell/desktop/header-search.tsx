import { type KeyboardEvent, type ReactNode, useId, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { useQuickEnter, useSearch } from '@/core/search'
import { useUsableAgentFilter } from '@/core/stores/usable-agents'
import { optionId } from '@/ui/forms/option-list'
import { SearchField } from '@/ui/forms/search-field'
import { runKeyAction } from '@/ui/keyboard'
import { Popover, preloadPopover } from '@/ui/layers/popover'
import { reveal } from '@/ui/reveal'
import { hitGroupsOf, type SearchHit } from './search-hits'
import './header-search.css'

const SEARCH_DELAY_MS = 180

/** The focus, and with it every key, stays in the field. */
export function HeaderSearch() {
  const t = useTranslate()
  const listId = useId()
  const [text, setText] = useState('')
  /** The field, for as long as the panel is open. */
  const [anchor, setAnchor] = useState<Element | null>(null)
  const search = useSearch(text, SEARCH_DELAY_MS)
  const { results } = search
  const isUsable = useUsableAgentFilter()
  const groups = results ? hitGroupsOf(results, isUsable) : []
  const hits = groups.flatMap((group) => group.hits)

  // Held with the results that it counts in, so that new ones begin at the top.
  const [cursor, setCursor] = useState({ results, index: 0 })
  const active = cursor.results === results ? cursor.index : 0
  const activate = (index: number) => setCursor({ results, index: (index + hits.length) % hits.length })

  const enter = useQuickEnter(search, () => choose(hits[active]))
  const close = () => setAnchor(null)

  function choose(hit?: SearchHit) {
    if (!hit) return
    setText('')
    hit.open()
  }

  function onKeyDown(event: KeyboardEvent) {
    if (!text) return
    runKeyAction(event, {
      ...(hits.length > 0 && { ArrowDown: () => activate(active + 1), ArrowUp: () => activate(active - 1) }),
      Enter: () => enter(event),
      Escape() {
        // This press is used up: an open side panel stays.
        event.stopPropagation()
        setText('')
      },
    })
  }

  const expanded = Boolean(anchor && results)
  return (
    <>
      <SearchField
        label={t('common.search')}
        placeholder={t('header.search')}
        role="combobox"
        aria-expanded={expanded}
        aria-controls={expanded ? listId : undefined}
        aria-activedescendant={expanded && hits[active] ? optionId(listId, active) : undefined}
        value={text}
        onValueChange={setText}
        onKeyDown={onKeyDown}
        onInput={({ currentTarget }) => setAnchor(currentTarget.closest('label'))}
        onFocus={({ currentTarget }) => {
          preloadPopover()
          setAnchor(currentTarget.closest('label'))
        }}
        onBlur={close}
      />
      {anchor && results && (
        <Popover
          id={listId}
          role="listbox"
          label={t('common.search')}
          className="kv-search-hits"
          anchor={anchor}
          gap={8}
          keepFocus
          onClose={close}
        >
          {groups.map((group) => (
            <SearchGroup key={group.label} label={t(group.label)}>
              {group.hits.map((hit) => {
                const index = hits.indexOf(hit)
                return (
                  <HitRow
                    key={hit.id}
                    id={optionId(listId, index)}
                    active={index === active}
                    onActivate={() => activate(index)}
                    onChoose={() => choose(hit)}
                  >
                    {hit.content}
                  </HitRow>
                )
              })}
            </SearchGroup>
          ))}
          {hits.length === 0 && (
            <button type="button" role="option" aria-selected={false} disabled className="kv-hits-none">
              {t('header.searchEmpty')}
            </button>
          )}
        </Popover>
      )}
    </>
  )
}

const SearchGroup = ({ label, children }: { label: string; children: ReactNode }) => (
  // biome-ignore lint/a11y/useSemanticElements: a list box holds groups, and no fieldsets
  <div role="group" aria-label={label}>
    <p aria-hidden>{label}</p>
    {children}
  </div>
)

interface HitRowProps {
  id: string
  active: boolean
  onActivate(): void
  onChoose(): void
  children: ReactNode
}

const HitRow = ({ id, active, onActivate, onChoose, children }: HitRowProps) => (
  <button
    ref={active ? reveal : undefined}
    id={id}
    type="button"
    role="option"
    tabIndex={-1}
    className="kv-hit"
    aria-selected={active}
    onMouseMove={active ? undefined : onActivate}
    onClick={onChoose}
  >
    {children}
  </button>
)
