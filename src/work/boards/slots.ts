import type { SlotTable } from '@/core/registry'

export default {
  WorkPage: async () => (await import('./work-page')).WorkPage,
} satisfies SlotTable
