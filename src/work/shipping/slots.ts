import type { SlotTable } from '@/core/registry'

export default {
  ShippingView: async () => (await import('./shipping-view')).ShippingView,
} satisfies SlotTable
