import type { Ref } from 'react'
import type { CompanyMembership, CompanyRole } from './api/account/account'
import type { SystemMessageBody } from './api/chat/messages'
import type { Named } from './api/common'
import type { CredentialHandoff } from './api/inbox/credential-handoffs'
import type { LiveCall } from './api/live/live-calls'
import type { ComputerAgent } from './chat/conversation-agents'
import type { Message } from './chat/message'
import type { Participant } from './chat/participant'
import type { PreviewKind } from './rules/files/files'
import type { ComputerPanelSession, ComputerPanelTab, PanelPresentation } from './stores/computer-panel'
import type { ComputerCandidate } from './transport/uploads'

type NoProps = Record<never, never>

/** Every piece that one feature shows of another, with what it is given. A feature's `slots.ts` fills them. */
export interface Slots {
  // Whole windows
  AdminApp: NoProps
  PurposeChooser: { onChosen(purpose: 'workspace' | 'host'): void }
  ComputerModeChooser: { onChosen(): void }
  ComputerOnboarding: NoProps
  HostConsole: { onOpenWorkbench(): void }

  // In a window's title bar
  WorkspaceSwitcher: NoProps

  // Pages
  TodoPage: NoProps
  WorkPage: { tab?: string; mobile?: boolean }
  WorkItemPage: { workItemId?: string }
  ApprovalsPage: NoProps
  BudgetsPage: { mobile?: boolean }
  ProjectsPage: NoProps
  ProjectDetailPage: { projectId?: string; tab?: string }
  ShippingView: NoProps
  RequirementsPage: { requirementId?: string | null }
  ConveneView: NoProps
  EmployeesPage: NoProps
  EmployeeDetailPage: { agentId?: string }
  ObservabilityView: NoProps
  KnowledgePage: { tab?: string; focusItemId?: string }
  AssetsPage: { tab?: string }
  CalendarView: NoProps
  MobileCalendar: NoProps
  DocumentsView: NoProps
  MobileLibrary: NoProps
  AdminPage: { tab?: string; channel?: string; agentId?: string; mobile?: boolean }

  // Over a shell
  DesktopOverlay: Omit<ComputerPanelSession, 'tab' | 'activeTab'> & {
    initialTab?: ComputerPanelTab
    presentation?: PanelPresentation
    canDock?: boolean
    dockWidth?: number
    onMinimize?(): void
    onToggleDock?(): void
    onResizeDock?(width: number): void
    onTabChange?(tab: ComputerPanelTab): void
    /** Closes as the window's own button does, which asks whoever still controls the computer. */
    closer?: Ref<() => void>
    onClose(): void
  }
  MobileLiveCallOverlay: NoProps
  DocumentEditor: { documentId: string; variant?: 'peek'; onClose?(): void; onOpenFull?(): void }
  BoardPeek: { boardId: string; focusCardId: string | null; onClose(): void }
  EventPeek: { eventId: string; onClose(): void; onOpenFull?(): void }

  // Dialogs and lists that other features' pages hold
  ComputerPage: NoProps
  AssignWorkDialog: { assigneeId?: string; boardId?: string; projectId?: string; onClose(): void; onDone?(): void }
  CreateGroupDialog: { initialPickedIds?: string[]; initialProjectId?: string; onClose(): void }
  JoinDialog: { agent: Named; onClose(): void; onDone?(): void }
  BudgetsPanel: { compact?: boolean }
  ExtractKnowledgeDialog: { workItemId: string; onClose(): void; onDone(text: string): void }
  KnowledgeItemList: {
    filter: 'review' | 'mine' | 'published'
    query: string
    projectId?: string
    withoutDocument?: boolean
    emptyText?: string
  }
  OutOfScopeAgentsList: { agents: readonly Named[] }
  DesktopPanel: { computerId: string; agentId: string; name: string }
  AgentEditorDialog: { agent: Participant | null; onClose(): void; onSaved?(): void }
  WorkspaceSettingsDialog: {
    /** With the role of whoever opens the dialog. */
    company: CompanyMembership
    companyCount: number
    onInvite(): void
    onClose(): void
  }
  InviteDialog: { companyId: string; companyName: string; actorRole: CompanyRole; onClose(): void }
  SelfServeHireDialog: { onClose(): void }
  ManagedGatewayNotice: NoProps
  CompanyEgressCard: { companyId: string }
  CompanyEmailCard: { companyId: string }

  // Beside a conversation
  DocumentPeekAside: NoProps
  BoardPeekAside: NoProps
  /** `null`: where no conversation is in sight. `onComeBack` closes what covers the call, or answers `false`: it stays. */
  LiveMiniBar: { conversationId: string | null; onComeBack?(): unknown }
  AiSessionCard: {
    conversationId: string
    variant: 'desktop' | 'mobile'
    onOpenWorkspace?(request: {
      computerId: string
      agentId?: string
      name?: string
      tab?: ComputerPanelTab
      sessionName?: string
      appHint?: string
    }): void
  }

  // In a conversation's header and composer
  ConversationCallEntry: { conversationId: string }
  MobileConversationCallEntry: { conversationId: string }
  GroupWorkbenchLauncher: { conversationId: string }
  ComputerDropBanner: {
    draftKey: string
    conversationId: string
    agents: ComputerAgent[]
    candidates: ComputerCandidate[]
    chatMaxBytes: number
    /** These were dismissed, or have arrived. */
    onSettled(candidates: readonly ComputerCandidate[]): void
  }

  // Cards in messages
  ApprovalCard: { approvalId: string; messageId: string }
  WorkMethodCard: { versionId: string }
  HandoffCard: { card: CredentialHandoff; onChanged(card?: CredentialHandoff): void; startOpen?: boolean }
  LiveCallMessageCard: { call: LiveCall; conversationId: string; authorId: string }
  WebLoginMessage: { payload: SystemMessageBody }
  KnowledgeReviewCard: { itemId: string; fallbackText: string }
  KnowledgeConsentCard: { itemId: string; fallbackText: string }
  KnowledgeConsentNotice: { text: string }
  CreateWorkItemButton: { message: Message }
  WorkFromMessageDialog: { message: Message; onClose(): void }
  FilePreview: { url: string; downloadUrl?: string; name: string; kind: PreviewKind; onClose(): void }
}
