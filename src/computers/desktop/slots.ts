import type { SlotTable } from '@/core/registry'

export default {
  DesktopPanel: async () => (await import('./desktop-panel')).DesktopPanel,
} satisfies SlotTable
