import { isRecord } from '@/core/rules/values'

/** The kinds that have a label. Any other is shown as the server names it. */
export const CompanyAuditKinds = [
  'platform_work_process_viewed',
  'platform_access_changed',
  'group_member_removed',
  'group_owner_transferred',
  'group_archived',
  'group_restored',
  'memory_viewed_beyond_source',
  'memory_edited',
  'memory_deleted',
  'platform_memory_viewed',
  'agent_chat_oversight_viewed',
  'private_memory_viewed',
  'private_memory_edited',
  'private_memory_deleted',
  'agent_access_granted',
  'agent_access_revoked',
  'sandbox_egress_changed',
  'budget_created',
  'budget_updated',
  'budget_deleted',
  'connection_credential_set',
  'connection_credential_revoked',
  'connection_credential_handed_over',
  'phone_commitment_confirmed',
  'vm_admin_requested',
  'vm_admin_applied',
  'vm_admin_failed',
  'vm_admin_revealed',
  'asset_kind_changed',
  'knowledge_item_approved',
  'knowledge_item_rejected',
  'knowledge_item_retired',
  'knowledge_item_reverted',
  'knowledge_item_verified',
  'knowledge_item_consented',
  'knowledge_item_text_normalized',
  'knowledge_item_bound_to_document',
  'knowledge_document_synced',
  'knowledge_document_restored',
] as const

export function auditDetailText(detail: unknown): string {
  if (!isRecord(detail)) return typeof detail === 'string' ? detail : ''
  return Object.entries(detail)
    .filter(([, value]) => value !== undefined && typeof value !== 'object')
    .map(([name, value]) => `${name}: ${value}`)
    .join(' · ')
}
