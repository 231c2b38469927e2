import type { SlotTable } from '@/core/registry'

export default {
  DocumentEditor: async () => (await import('../editor/document-editor')).DocumentEditor,
  DocumentsView: async () => (await import('./documents-view')).DocumentsView,
  MobileLibrary: async () => (await import('./mobile-library')).MobileLibrary,
} satisfies SlotTable
