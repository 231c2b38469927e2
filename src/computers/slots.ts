import type { SlotTable } from '@/core/registry'

export default {
  DesktopOverlay: async () => (await import('./window/desktop-overlay')).DesktopOverlay,
  ComputerDropBanner: async () => (await import('./files/drop-banner')).ComputerDropBanner,
} satisfies SlotTable
