import type { ReactNode } from 'react'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { navKeyForPage } from '@/core/navigation/pages'
import { Button } from '@/ui/button'
import { IconArrowLeft } from '@/ui/icons'
import { NAV_ITEMS } from '../pages/nav-items'
import { MobilePage } from './mobile-page'
import { overlayPageOf } from './phone-navigation'
import { Stack } from './stack'

/** Slides the pages that belong to no tab in over its children. */
export function MobilePageOverlay({ children }: { children: ReactNode }) {
  const t = useTranslate()
  const page = useKovraNav(overlayPageOf)
  const { dismiss } = useKovraNav.getState()
  const navKey = page && navKeyForPage(page)
  const name = navKey ? t(NAV_ITEMS[navKey].label) : ''

  const sheet = page && {
    key: 'page',
    name,
    content: (
      <div className="kv-phone">
        <header className="kv-overlay-head">
          <Button data-way-out variant="ghost" icon={<IconArrowLeft />} onClick={dismiss}>
            {t('common.back')}
          </Button>
          <h1 className="kv-cut">{name}</h1>
        </header>
        <MobilePage page={page} />
      </div>
    ),
  }
  return (
    <Stack sheet={sheet} onDismiss={dismiss}>
      {children}
    </Stack>
  )
}
