import type { ComputerAgent } from './chat/conversation-agents'
import type { ComputerCandidate } from './transport/uploads'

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
  ComputerDropBanner: {
    conversationId: string
    agents: ComputerAgent[]
    candidates: ComputerCandidate[]
    chatMaxBytes: number
    onDismiss(): void
    onCompleted(): void
  }

  // Cards in messages
  ApprovalCard: { approvalId: string; messageId: string }
}
