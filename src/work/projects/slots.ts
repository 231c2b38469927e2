import type { SlotTable } from '@/core/registry'

export default {
  ProjectsPage: async () => (await import('./projects-page')).ProjectsPage,
  ProjectDetailPage: async () => (await import('./project-page')).ProjectDetailPage,
} satisfies SlotTable
