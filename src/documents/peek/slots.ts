import type { SlotTable } from '@/core/registry'

export default {
  BoardPeek: async () => (await import('./board-peek')).BoardPeek,
  BoardPeekAside: async () => (await import('./board-peek')).BoardPeekAside,
  DocumentPeekAside: async () => (await import('./document-peek')).DocumentPeekAside,
  EventPeek: async () => (await import('./event-peek')).EventPeek,
} satisfies SlotTable
