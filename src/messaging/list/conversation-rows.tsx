import { type MouseEvent, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { Virtualizer, type VirtualizerHandle } from 'virtua'
import { useShallow } from 'zustand/react/shallow'
import { type ConversationFilter, conversationMatchesFilter } from '@/core/chat/conversation-filters'
import { whenIdle } from '@/core/device/when-idle'
import { useBaseTranslate } from '@/core/i18n'
import { useApp } from '@/core/stores/app'
import { useConversations } from '@/core/stores/conversations'
import { useParticipants } from '@/core/stores/participants'
import { onDemand } from '@/ui/layers/on-demand'
import type { Point } from '@/ui/layers/placement'
import { EmptyState, LoadFailed } from '@/ui/states'
import { ArchivedToggle } from './archived-toggle'
import { ConversationRow } from './conversation-row'
import { buildListItems, type ConversationListItem } from './list-items'
import { useFollowOwnMessage } from './use-follow-own-message'
import { useListCursor } from './use-list-cursor'

const ROW_HEIGHT_PX = 62
const OVERSCAN_PX = 600

/** The first picture doesn't wait for rows that are out of sight. */
function useOverscan(): number {
  const [overscan, setOverscan] = useState(0)
  useEffect(() => whenIdle(() => setOverscan(OVERSCAN_PX), { timeout: 1000 }), [])
  return overscan
}

const RowMenu = onDemand(async () => (await import('./row-menu')).RowMenu)

function useListItems(filter: ConversationFilter): ConversationListItem[] {
  const { list, loaded, loadError, includeArchived } = useConversations()
  const shown = useParticipants(
    useShallow(({ byId }) =>
      list.filter((row) => row.kind !== 'whisper' && conversationMatchesFilter(row, filter, byId)),
    ),
  )
  return useMemo(
    () => buildListItems(shown, { loaded, loadError, includeArchived }),
    [shown, loaded, loadError, includeArchived],
  )
}

export function ConversationRows({ filter, onChosen }: { filter: ConversationFilter; onChosen?(): void }) {
  const t = useBaseTranslate()
  const items = useListItems(filter)
  const selectedId = useApp((app) => app.selectedConversationId)
  const cursor = useListCursor(items, selectedId)
  const overscan = useOverscan()
  const view = useRef<VirtualizerHandle>(null)
  useFollowOwnMessage(
    view,
    items.map(({ key }) => key),
  )
  const [menu, setMenu] = useState<(Point & { conversationId: string }) | null>(null)

  const openMenu = useCallback((conversationId: string, event: MouseEvent) => {
    event.preventDefault()
    setMenu({ conversationId, x: event.clientX, y: event.clientY })
  }, [])

  const select = useCallback(
    (conversationId: string) => {
      useApp.getState().selectConversation(conversationId)
      onChosen?.()
    },
    [onChosen],
  )

  function draw(item: ConversationListItem) {
    const { key } = item
    switch (item.kind) {
      case 'loading':
        return <EmptyState key={key}>{t('convo.loading')}</EmptyState>
      case 'load-error':
        return <LoadFailed key={key} error={item.error} onRetry={useConversations.getState().reload} />
      case 'label:pinned':
        return (
          <h2 key={key} className="kv-label-small">
            {t('convo.pinned')}
          </h2>
        )
      case 'divider':
        return <div key={key} className="kv-list-rule" />
      case 'archived-toggle':
        return <ArchivedToggle key={key} count={item.count} data-stop={key} tabIndex={key === cursor.key ? 0 : -1} />
      case 'row':
        return (
          <ConversationRow
            key={key}
            conversation={item.conversation}
            selected={key === selectedId}
            isTabStop={key === cursor.key}
            onSelect={select}
            onMenu={openMenu}
          />
        )
    }
  }

  return (
    <>
      <div className="kv-scroll kv-convos" tabIndex={-1} {...cursor.handlers}>
        <Virtualizer
          ref={view}
          data={items}
          itemSize={ROW_HEIGHT_PX}
          bufferSize={overscan}
          keepMounted={cursor.index === undefined ? [] : [cursor.index]}
        >
          {draw}
        </Virtualizer>
      </div>
      {menu && <RowMenu {...menu} onClose={() => setMenu(null)} />}
    </>
  )
}
