import type { SlotTable } from '@/core/registry'

export default {
  AdminPage: async () => (await import('./admin-page')).AdminPage,
} satisfies SlotTable
