import type { SlotTable } from '@/core/registry'

export default {
  EmployeesPage: async () => (await import('./employees-page')).EmployeesPage,
  EmployeeDetailPage: async () => (await import('./profile/employee-detail-page')).EmployeeDetailPage,
  ObservabilityView: async () => (await import('./observability/observability-view')).ObservabilityView,
  AgentEditorDialog: async () => (await import('./editor/agent-editor-dialog')).AgentEditorDialog,
  SelfServeHireDialog: async () => (await import('./editor/self-serve-hire')).SelfServeHireDialog,
  ManagedGatewayNotice: async () => (await import('./policies/managed-gateway-notice')).ManagedGatewayNotice,
  CompanyEgressCard: async () => (await import('./policies/egress-cards')).CompanyEgressCard,
  CompanyEmailCard: async () => (await import('./policies/email-cards')).CompanyEmailCard,
} satisfies SlotTable
