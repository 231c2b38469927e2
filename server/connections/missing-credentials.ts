import { flagsOf } from '../company/flags'
import { namedParticipant } from '../company/participants'
import { isManager } from '../http/membership'
import type { Call } from '../http/route'
import { pairId } from '../ids'
import type { TodoEntry } from '../inbox/todo'
import { accountOf } from './connections'
import { openHandoffsOf } from './credential-handoffs'
import { boundTo } from './views'

const TITLES = {
  en: (system: string, name?: string) =>
    name ? `${name} has no account on “${system}”` : `“${system}” has no credential`,
  zh: (system: string, name?: string) => (name ? `${name}还没有「${system}」的账号` : `「${system}」还没有录入凭据`),
}

/** An account that somebody is waiting to use, and that nobody has been asked for. */
export function missingCredentialTodos(call: Call): TodoEntry[] {
  const { db, company, member } = call
  if (!isManager(member) || !flagsOf(call, company.id).kovra_handoff_requests) return []
  const asked = openHandoffsOf(call, company.id).map(({ connectionId, agentId }) => pairId(connectionId, agentId ?? ''))
  return db.connections.by('company', company.id).flatMap((connection) => {
    const { id, name, createdAt, credentialMode, disabled, managed } = connection
    const users = disabled || managed || connection.credentialKinds.length === 0 ? [] : boundTo(call, connection)
    const holders = credentialMode === 'per_agent' ? users.filter(Boolean) : users.slice(0, 1).map(() => null)
    return holders.flatMap((agentId): TodoEntry[] => {
      const place = pairId(id, agentId ?? '')
      if (accountOf(connection, agentId).credential || asked.includes(place)) return []
      const agent = agentId ? namedParticipant(call, agentId) : null
      const title = TITLES[company.language === 'en' ? 'en' : 'zh'](name, agent?.name)
      return [
        { key: pairId('credential', place), kind: 'credential_missing', title, createdAt, agent, dismissable: true },
      ]
    })
  })
}
