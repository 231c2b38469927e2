import type { ProductKey } from '@/core/i18n'
import type { NavKey } from '@/core/navigation/pages'
import {
  IconArchive,
  IconBell,
  IconBook,
  IconCalendar,
  IconChatDots,
  IconCheckCircle,
  IconCoins,
  type IconComponent,
  IconCube,
  IconDocument,
  IconFolder,
  IconGrid,
  IconList,
  IconRobot,
  IconSettings,
} from '@/ui/icons'

export const NAV_ITEMS = {
  dashboard: { Icon: IconGrid, label: 'nav.dashboard' },
  todo: { Icon: IconBell, label: 'nav.todo' },
  work: { Icon: IconCube, label: 'nav.work' },
  approvals: { Icon: IconCheckCircle, label: 'nav.approvals' },
  budgets: { Icon: IconCoins, label: 'nav.budgets' },
  projects: { Icon: IconFolder, label: 'nav.projects' },
  chat: { Icon: IconChatDots, label: 'nav.conversations' },
  employees: { Icon: IconRobot, label: 'nav.employees' },
  knowledge: { Icon: IconBook, label: 'nav.knowledge' },
  assets: { Icon: IconArchive, label: 'nav.assets' },
  requirements: { Icon: IconList, label: 'nav.requirements' },
  calendar: { Icon: IconCalendar, label: 'nav.calendar' },
  documents: { Icon: IconDocument, label: 'nav.documents' },
  admin: { Icon: IconSettings, label: 'nav.admin' },
} as const satisfies Record<NavKey, { Icon: IconComponent; label: ProductKey }>
