type NoProps = Record<never, never>

/** Every piece that one feature shows of another, with what it is given. `shell/slots.ts` says who draws them. */
export interface Slots {
  // Whole windows
  AdminApp: NoProps
  PurposeChooser: { onChosen(purpose: 'workspace' | 'host'): void }
  ComputerModeChooser: { onChosen(): void }
  ComputerOnboarding: NoProps
  HostConsole: { onOpenWorkbench(): void }

  // Pages

  // Beside a conversation

  // In a conversation's header and composer

  // Cards in messages
  ApprovalCard: { approvalId: string; messageId: string }
}
