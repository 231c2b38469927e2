import type { SlotTable } from '@/core/registry'

export default {
  FilePreview: async () => (await import('./file-preview')).FilePreview,
} satisfies SlotTable
