import { unreadTotal } from '@/core/chat/conversation'
import { useTranslate } from '@/core/i18n'
import { type AppView, useApp } from '@/core/stores/app'
import { useTodoBadge } from '@/core/stores/badges'
import { useConversations } from '@/core/stores/conversations'
import { CountBadge } from '@/ui/badge'
import { GlyphChat, GlyphPage, GlyphScale, GlyphUser, GlyphUserSparkle } from '@/ui/icons'
import { Pressable } from '@/ui/touch/pressable'

const MOBILE_TABS = [
  { key: 'conversations', Icon: GlyphChat, label: 'nav.conversations' },
  { key: 'shipping', Icon: GlyphScale, label: 'nav.work' },
  { key: 'library', Icon: GlyphPage, label: 'nav.knowledge' },
  { key: 'agents', Icon: GlyphUserSparkle, label: 'nav.employees' },
  { key: 'me', Icon: GlyphUser, label: 'nav.me' },
] as const

/** The work tab has two names. */
export const useTabView = () => useApp(({ view }) => (view === 'kovra' ? 'shipping' : view))

function openTab(key: AppView) {
  const { setView, selectConversation } = useApp.getState()
  if (key === 'conversations') selectConversation(null)
  setView(key)
}

export function MobileTabBar() {
  const t = useTranslate()
  const view = useTabView()
  const badges: Partial<Record<AppView, number | null>> = {
    conversations: useConversations(({ list }) => unreadTotal(list)),
    shipping: useTodoBadge(),
  }
  return (
    <nav className="kv-tabbar" aria-label={t('brand.name')}>
      {MOBILE_TABS.map(({ key, Icon, label }) => (
        <Pressable key={key} noScale aria-current={key === view ? 'page' : undefined} onClick={() => openTab(key)}>
          <Icon />
          {t(label)}
          <CountBadge count={badges[key]} max={Infinity} />
        </Pressable>
      ))}
    </nav>
  )
}
