import type { SlotTable } from '@/core/registry'

export default {
  AiSessionCard: async () => (await import('./ai-session-card')).AiSessionCard,
  GroupWorkbenchLauncher: async () => (await import('./group-launcher')).GroupWorkbenchLauncher,
} satisfies SlotTable
