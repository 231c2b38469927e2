import type { SlotTable } from '@/core/registry'

export default {
  PurposeChooser: async () => (await import('./first-run/purpose-chooser')).PurposeChooser,
  ComputerModeChooser: async () => (await import('./first-run/mode-chooser')).ComputerModeChooser,
  ComputerOnboarding: async () => (await import('./first-run/onboarding')).ComputerOnboarding,
  HostConsole: async () => (await import('./host/host-console')).HostConsole,
  ComputerPage: async () => (await import('./computer-page')).ComputerPage,
} satisfies SlotTable
