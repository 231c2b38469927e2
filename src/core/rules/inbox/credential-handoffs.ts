import type { CredentialKind } from '../../api/inbox/connections'
import type { CredentialHandoff, CredentialHandoffStatus } from '../../api/inbox/credential-handoffs'
import type { Translate } from '../../i18n'

export const HANDOFF_POLL_MS = 8000
export const OPEN_HANDOFF_STATUSES: readonly CredentialHandoffStatus[] = ['pending', 'in_progress']

export const connectorKindKey = (kind: CredentialKind) => `conn.kind.${kind}` as const

export function handoffTitle(t: Translate, { agent, connectionName, replaces, fill }: CredentialHandoff): string {
  const replacing = replaces || fill?.replaces ? 'Replace' : ''
  const system = connectionName ?? ''
  if (!agent) return t(`handoff.title.shared${replacing}`, { system })
  return t(`handoff.title.agent${replacing}`, { name: agent.name || agent.id, system })
}
