import { provideSlots } from '@/core/registry'

// Which feature draws which slot, each by a lazy import. A slot that isn't named here shows its fallback.
provideSlots({
  CreateGroupDialog: async () => (await import('@/messaging/groups/create-group-dialog')).CreateGroupDialog,
  JoinDialog: async () => (await import('@/messaging/project/join-dialog')).JoinDialog,
  OutOfScopeAgentsList: async () => (await import('@/messaging/gates/out-of-scope-agents-list')).OutOfScopeAgentsList,
  WorkspaceSwitcher: async () => (await import('./workspace/workspace-switcher')).WorkspaceSwitcher,
})
