import type { SlotTable } from '@/core/registry'

export default {
  AssetsPage: async () => (await import('./assets-page')).AssetsPage,
} satisfies SlotTable
