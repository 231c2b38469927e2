import { unreadTotal } from '@/core/chat/conversation'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { defaultPageForNavKey, type NavKey, navKeyForPage, navKeysFor } from '@/core/navigation/pages'
import { isCompanyManager } from '@/core/rules/company/roles'
import { useApprovalsBadge, useTodoBadge } from '@/core/stores/badges'
import { useCompanyRole } from '@/core/stores/company-role'
import { useConversations } from '@/core/stores/conversations'
import { useFeatureFlag } from '@/core/stores/features'
import { useCanReadBudgets } from '@/core/stores/usable-agents'
import { CountBadge } from '@/ui/badge'
import { BrandLockup } from '@/ui/brand'
import { PageHero } from '@/ui/hero'
import { preloadPage } from '../pages/lazy-pages'
import { NAV_ITEMS } from '../pages/nav-items'

export function Sidebar() {
  const t = useTranslate()
  const current = useKovraNav(({ page }) => navKeyForPage(page))
  const isManager = isCompanyManager(useCompanyRole())
  const keys = navKeysFor({
    budgets: useCanReadBudgets(!isManager),
    requirements: useFeatureFlag('kovra_requirements'),
  })
  const badges: Partial<Record<NavKey, number | null>> = {
    chat: useConversations(({ list }) => unreadTotal(list)),
    approvals: useApprovalsBadge(),
    todo: useTodoBadge(),
  }

  return (
    <nav className="kv-sidebar" aria-label={t('brand.name')}>
      <BrandLockup tagline={t('brand.tagline')} />
      <div className="kv-nav-list kv-scroll">
        {keys.map((key) => (
          <NavItem key={key} navKey={key} active={key === current} badge={badges[key]} />
        ))}
      </div>
      <div className="kv-sidebar-promo" aria-hidden>
        <PageHero title={t('brand.promoTitle')} subtitle={t('brand.promoSub')} compact onAir />
      </div>
      {isManager && <NavItem navKey="admin" active={current === 'admin'} />}
    </nav>
  )
}

function NavItem({ navKey, active, badge }: { navKey: NavKey; active: boolean; badge?: number | null }) {
  const t = useTranslate()
  const { Icon, label } = NAV_ITEMS[navKey]
  return (
    <button
      type="button"
      className="kv-nav"
      aria-current={active ? 'page' : undefined}
      onPointerEnter={() => preloadPage(navKey)}
      onFocus={() => preloadPage(navKey)}
      onClick={() => useKovraNav.getState().go(defaultPageForNavKey(navKey))}
    >
      <Icon />
      {t(label)}
      <CountBadge count={badge} />
    </button>
  )
}
