import type { SlotTable } from '@/core/registry'

export default {
  ConveneView: async () => (await import('./convene/convene-view')).ConveneView,
  ConversationCallEntry: async () => (await import('./launcher/call-entry')).ConversationCallEntry,
  LiveCallMessageCard: async () => (await import('./records/call-card')).LiveCallMessageCard,
  LiveMiniBar: async () => (await import('./panel/call-host')).LiveMiniBar,
  MobileConversationCallEntry: async () => (await import('./launcher/call-entry')).MobileConversationCallEntry,
  MobileLiveCallOverlay: async () => (await import('./panel/call-host')).MobileLiveCallOverlay,
  RequirementsPage: async () => (await import('./requirements/requirements-page')).RequirementsPage,
} satisfies SlotTable
