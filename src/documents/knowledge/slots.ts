import type { SlotTable } from '@/core/registry'

export default {
  ExtractKnowledgeDialog: async () => (await import('./items/extract-dialog')).ExtractKnowledgeDialog,
  KnowledgeConsentCard: async () => (await import('./cards/consent-card')).KnowledgeConsentCard,
  KnowledgeConsentNotice: async () => (await import('./cards/consent-card')).KnowledgeConsentNotice,
  KnowledgeItemList: async () => (await import('./items/item-list')).KnowledgeItemList,
  KnowledgePage: async () => (await import('./page/knowledge-page')).KnowledgePage,
  KnowledgeReviewCard: async () => (await import('./cards/review-card')).KnowledgeReviewCard,
  WorkMethodCard: async () => (await import('./cards/work-method-card')).WorkMethodCard,
} satisfies SlotTable
