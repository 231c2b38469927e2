import type { SlotTable } from '@/core/registry'

export default {
  AdminApp: async () => (await import('./shell/admin-app')).AdminApp,
} satisfies SlotTable
