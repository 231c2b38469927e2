import type { SlotTable } from '@/core/registry'

export default {
  CreateGroupDialog: async () => (await import('./groups/create-group-dialog')).CreateGroupDialog,
  JoinDialog: async () => (await import('./project/join-dialog')).JoinDialog,
  OutOfScopeAgentsList: async () => (await import('./gates/out-of-scope-agents-list')).OutOfScopeAgentsList,
} satisfies SlotTable
