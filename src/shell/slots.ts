import { provideSlots } from '@/core/registry'

// Which feature draws which slot, each by a lazy import. A slot that isn't named here shows its fallback.
provideSlots({})
