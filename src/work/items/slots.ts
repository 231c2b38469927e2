import type { SlotTable } from '@/core/registry'

export default {
  WorkItemPage: async () => (await import('./work-item-page')).WorkItemPage,
  AssignWorkDialog: async () => (await import('./create-dialog')).AssignWorkDialog,
  WorkFromMessageDialog: async () => (await import('./create-dialog')).WorkFromMessageDialog,
  CreateWorkItemButton: async () => (await import('./create-button')).CreateWorkItemButton,
} satisfies SlotTable
