// The pages that the phone's tab bar has no room for.
import { useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { defaultPageForNavKey, type NavKey } from '@/core/navigation/pages'
import { isCompanyManager } from '@/core/rules/company/roles'
import { useApp } from '@/core/stores/app'
import { useApprovalsBadge, useTodoBadge } from '@/core/stores/badges'
import { useCompanyRole } from '@/core/stores/company-role'
import { useFeatureFlag } from '@/core/stores/features'
import { useCanReadBudgets } from '@/core/stores/usable-agents'
import { CountBadge } from '@/ui/badge'
import { IconEye, IconMessage } from '@/ui/icons'
import { NAV_ITEMS } from '../pages/nav-items'
import { MemoriesAboutMe } from './memories-about-me'
import { EntryRow, MeSection, Rows } from './settings'

function useMobileEntries() {
  const manages = isCompanyManager(useCompanyRole())
  const readsBudgets = useCanReadBudgets(!manages)
  const badges: Partial<Record<NavKey, number | null>> = { todo: useTodoBadge(), approvals: useApprovalsBadge() }
  const hidden: Partial<Record<NavKey, boolean>> = { budgets: manages || !readsBudgets, admin: !manages }
  const keys = ['dashboard', 'todo', 'approvals', 'budgets', 'assets', 'calendar', 'documents', 'admin'] as const
  return keys
    .filter((key) => !hidden[key])
    .map((key) => ({ key, ...NAV_ITEMS[key], page: defaultPageForNavKey(key), badge: badges[key] }))
}

export function MobileEntriesList() {
  const t = useTranslate()
  const entries = useMobileEntries()
  const isOwner = useCompanyRole() === 'owner'
  const showsMemories = useFeatureFlag('kovra_memory_console')
  const [memoriesOpen, setMemoriesOpen] = useState(false)
  return (
    <MeSection title={t('mobileMe.entries')}>
      <Rows>
        {entries.map(({ key, Icon, label, page, badge }) => (
          <EntryRow
            key={key}
            icon={<Icon />}
            label={t(label)}
            badge={<CountBadge count={badge} />}
            onClick={() => useKovraNav.getState().open(page)}
          />
        ))}
        {isOwner && (
          <EntryRow
            icon={<IconMessage />}
            label={t('user.whispers')}
            onClick={() => useApp.getState().setView('whispers')}
          />
        )}
        {showsMemories && (
          <EntryRow icon={<IconEye />} label={t('mem.aboutMe.title')} onClick={() => setMemoriesOpen(true)} />
        )}
      </Rows>
      {memoriesOpen && <MemoriesAboutMe onClose={() => setMemoriesOpen(false)} />}
    </MeSection>
  )
}
