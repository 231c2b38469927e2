import type { SlotTable } from '@/core/registry'

export default {
  TodoPage: async () => (await import('./todo/todo-page')).TodoPage,
  ApprovalsPage: async () => (await import('./approvals/approvals-page')).ApprovalsPage,
  ApprovalCard: async () => (await import('./approvals/approval-card')).ApprovalCard,
  BudgetsPage: async () => (await import('./budgets/budgets-panel')).BudgetsPage,
  BudgetsPanel: async () => (await import('./budgets/budgets-panel')).BudgetsPanel,
  HandoffCard: async () => (await import('./credential-handoffs/handoff-card')).HandoffCard,
  WebLoginMessage: async () => (await import('./web-login/web-login-message')).WebLoginMessage,
} satisfies SlotTable
