import type { ReactNode } from 'react'
import { type ProductKey, useTranslate } from '@/core/i18n'
import type { AppView } from '@/core/stores/app'
import { MobileChatList } from '@/messaging/phone/mobile-chat-list'
import { IconUsers } from '@/ui/icons'
import { MarkupText } from '@/ui/markup-text'
import { EmptyState } from '@/ui/states'
import { EmployeesPage } from '../pages/lazy-pages'
import { MobileMePage, MobileWhispersList } from './screens'
import { MobileLibraryPage, MobileShipPage } from './segmented-pages'
import { MobileTabBar, useTabView } from './tab-bar'
import { ViewBoundary } from './view-boundary'

/** The lowest layer: the open view over the tab bar. */
export function TabViews({ onSelectPair }: { onSelectPair(pairId: string): void }) {
  const t = useTranslate()
  const view = useTabView()
  const views: Partial<Record<AppView, { name: ProductKey; content: ReactNode }>> = {
    conversations: { name: 'nav.conversations', content: <MobileChatList /> },
    shipping: { name: 'nav.work', content: <MobileShipPage /> },
    library: { name: 'nav.knowledge', content: <MobileLibraryPage /> },
    agents: { name: 'nav.employees', content: <EmployeesPage /> },
    me: { name: 'nav.me', content: <MobileMePage /> },
    whispers: { name: 'user.whispers', content: <MobileWhispersList onSelect={onSelectPair} /> },
    convene: { name: 'shell.convene.name', content: <MobileConveneView /> },
  }
  const { name, content } = views[view] ?? {}
  return (
    <div className="kv-phone">
      <div key={view} className="kv-screen-content kv-tab-view">
        {name && <ViewBoundary name={t(name)}>{content}</ViewBoundary>}
      </div>
      <MobileTabBar />
    </div>
  )
}

function MobileConveneView() {
  const t = useTranslate()
  return (
    <EmptyState className="self-center" icon={<IconUsers />} hint={<MarkupText text={t('shell.convene.hint')} />}>
      {t('shell.convene.none')}
    </EmptyState>
  )
}
