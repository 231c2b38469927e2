// A feature says which slots it draws in a `slots.ts` of its own. The first load holds only their names; the tables
// come with the first slot that is drawn.
import { provideSlots, type SlotName } from '@/core/registry'
import { wait } from '@/core/wait'

const names = import.meta.glob<SlotName[]>(['../*/**/slots.ts', '!../{core,ui,shell}/**'], {
  eager: true,
  import: 'default',
  query: '?names',
})

/** Drawn unasked around every chat. In the page's first second their code would compete with the chat's own. */
const AROUND_A_CHAT: SlotName[] = [
  'AiSessionCard',
  'ConversationCallEntry',
  'CreateWorkItemButton',
  'GroupWorkbenchLauncher',
  'LiveMiniBar',
  'MobileConversationCallEntry',
  'MobileLiveCallOverlay',
]
const firstSecond = wait(1000)

async function load(name: SlotName) {
  if (AROUND_A_CHAT.includes(name)) await firstSecond
  return (await import('./slot-tables')).featureSlots[name]?.()
}

provideSlots({
  ...Object.fromEntries(Object.values(names).flatMap((table) => table.map((name) => [name, () => load(name)]))),
  InviteDialog: async () => (await import('./workspace/invite-dialog')).InviteDialog,
  WorkspaceSettingsDialog: async () => (await import('./workspace/settings-dialog')).WorkspaceSettingsDialog,
  WorkspaceSwitcher: async () => (await import('./workspace/workspace-switcher')).WorkspaceSwitcher,
})
