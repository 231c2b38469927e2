import { useTranslate } from '@/core/i18n'
import { type NavPage, navKeyForPage } from '@/core/navigation/pages'
import { lookUp } from '@/core/rules/values'
import { Card } from '@/ui/card'
import { IconBarChart, IconGrid } from '@/ui/icons'
import { MountainArt } from '@/ui/mountain-art'
import { EmptyState } from '@/ui/states'
import { NAV_ITEMS } from './nav-items'
import './pages.css'

const VIEW_ITEMS = {
  shipping: NAV_ITEMS.work,
  observability: { Icon: IconBarChart, label: 'user.observe' },
} as const

/** Stands for a page whose name the switch doesn't know. */
export function PagePlaceholder({ page }: { page: NavPage }) {
  const t = useTranslate()
  const item = lookUp(NAV_ITEMS, navKeyForPage(page)) ?? lookUp(VIEW_ITEMS, page.view)
  const Icon = item?.Icon ?? IconGrid
  return (
    <div className="kv-view kv-placeholder">
      <Card>
        <MountainArt fadeFrom={0} />
        <EmptyState icon={<Icon />}>
          <h1>
            {t('common.empty')} · {item ? t(item.label) : (page.view ?? page.name)}
          </h1>
        </EmptyState>
        <p className="kv-hint text-center">{t('shell.pageMissing')}</p>
      </Card>
    </div>
  )
}
