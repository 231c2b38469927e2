import { provideSlots, type SlotTable } from '@/core/registry'

// A feature says which slots it draws in a `slots.ts` of its own. A slot that none names shows its fallback.
const tables = import.meta.glob<SlotTable>(['../*/**/slots.ts', '!../{core,ui,shell}/**'], {
  eager: true,
  import: 'default',
})
for (const table of Object.values(tables)) provideSlots(table)

provideSlots({ WorkspaceSwitcher: async () => (await import('./workspace/workspace-switcher')).WorkspaceSwitcher })
