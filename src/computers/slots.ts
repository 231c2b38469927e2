import type { SlotTable } from '@/core/registry'

export default {
  DesktopOverlay: async () => (await import('./window/desktop-overlay')).DesktopOverlay,
} satisfies SlotTable
