import type { SlotTable } from '@/core/registry'

const tables = import.meta.glob<SlotTable>(['../*/**/slots.ts', '!../{core,ui,shell}/**'], {
  eager: true,
  import: 'default',
})

export const featureSlots: SlotTable = Object.assign({}, ...Object.values(tables))
