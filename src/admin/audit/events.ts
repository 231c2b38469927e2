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
] as const

export function auditDetailText(detail: unknown): string {
  if (!isRecord(detail)) return typeof detail === 'string' ? detail : ''
  return Object.entries(detail)
    .filter(([, value]) => value !== undefined && typeof value !== 'object')
    .map(([name, value]) => `${name}: ${value}`)
    .join(' · ')
}
