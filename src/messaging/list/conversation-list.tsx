import { useEffect, useRef } from 'react'
import type { ConversationFilter } from '@/core/chat/conversation-filters'
import { localizeShortcut } from '@/core/device/shortcuts'
import { useBaseTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { placeOf, usePlaceState } from '@/core/navigation/place'
import { useApp } from '@/core/stores/app'
import { IconButton } from '@/ui/button'
import { SearchField } from '@/ui/forms/search-field'
import { IconChatDots, IconMail, IconPlus } from '@/ui/icons'
import { useKeptScroll } from '@/ui/kept-scroll'
import { isImeComposing } from '@/ui/keyboard'
import { onDemand } from '@/ui/layers/on-demand'
import { type PaneWidth, ResizeHandle } from '@/ui/resize-handle'
import { openGroupDialog } from '../groups/group-dialogs'
import { ConversationRows } from './conversation-rows'
import { FilterBar, useProjectsWithConversations } from './filter-bar'
import { useConversationSearch } from './use-conversation-search'
import './conversation-list.css'

const SearchResults = onDemand(async () => (await import('./search-results')).ConversationSearchResults)

export const isSearchShortcut = (event: KeyboardEvent) =>
  (event.metaKey || event.ctrlKey) && event.key?.toLowerCase() === 'k' && !isImeComposing(event)

function useSearchShortcut() {
  const field = useRef<HTMLInputElement>(null)
  useEffect(() => {
    function focusField(event: KeyboardEvent) {
      if (!isSearchShortcut(event)) return
      event.preventDefault()
      field.current?.focus()
      field.current?.select()
    }
    window.addEventListener('keydown', focusField)
    return () => window.removeEventListener('keydown', focusField)
  }, [])
  return field
}

interface ConversationListProps {
  resize: PaneWidth
  /** A chat was chosen, be it the open one. */
  onChosen?(): void
}

/** The chat page's left column. */
export function ConversationList({ resize, onChosen }: ConversationListProps) {
  const t = useBaseTranslate()
  const field = useSearchShortcut()
  const search = useConversationSearch(onChosen)
  const projects = useProjectsWithConversations()
  const [chosen, setFilter] = usePlaceState<ConversationFilter>('chats.filter', 'All')
  // A project's chip may go while it is chosen, and nothing would say why the list is empty.
  const isGone = chosen.startsWith('project:') && !projects.some(({ id }) => chosen === `project:${id}`)
  const filter = isGone ? 'All' : chosen

  const list = useRef<HTMLElement>(null)
  useKeptScroll(list, '.kv-convos', placeOf(useKovraNav.getState().page))

  return (
    <section ref={list} className="kv-list" aria-label={t('convo.title')}>
      <header className="kv-pane-head">
        <h1 className="flex items-center gap-2">
          <IconChatDots size={18} className="kv-secondary" />
          {t('convo.title')}
        </h1>
        <IconButton label={t('convo.newGroup')} onClick={() => openGroupDialog({ kind: 'create' })}>
          <IconPlus />
        </IconButton>
        <IconButton label={t('convo.newEmail')} onClick={useApp.getState().openComposeNew}>
          <IconMail />
        </IconButton>
      </header>
      <SearchField
        ref={field}
        label={t('convo.searchPlaceholder')}
        clearLabel={t('convo.clearSearch')}
        shortcut={localizeShortcut('⌘K')}
        onFocus={SearchResults.preload}
        {...search.field}
      />
      {search.view.query ? (
        <SearchResults {...search.view} />
      ) : (
        <>
          <FilterBar projects={projects} filter={filter} onChange={setFilter} />
          <ConversationRows key={filter} filter={filter} onChosen={onChosen} />
        </>
      )}
      <ResizeHandle {...resize} />
    </section>
  )
}
