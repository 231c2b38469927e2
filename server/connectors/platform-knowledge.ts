// The knowledge base that the platform runs for a company is one managed connection: its tenant stands in the
// configuration, its base in the binding, and its key is the shared credential. What is missing is what is left to do.
import type { PlatformKnowledgeState } from '@/core/api/platform/connections'
import type { App } from '../app'
import type { CompanyRecord } from '../company/records'
import { createConnection, EMPTY_ACCOUNT, probed } from '../connections/connections'
import type { ConnectionRecord } from '../connections/records'
import { companyAt } from '../http/operator'
import { conflict, found } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'
import { newId } from '../ids'
import { now } from '../time'
import { recordChange } from './views'

const SERVICE_ADDRESS = 'https://knowledge.kovra.example'

const basesOf = ({ db }: App, companyId: string) =>
  db.connections.by('company', companyId).filter(({ type }) => type === 'viridar')

const managedOf = (app: App, companyId: string) => basesOf(app, companyId).find(({ managed }) => managed)

const hasOtherBinding = (app: App, companyId: string) =>
  basesOf(app, companyId).some(({ managed, bindings }) => !managed && bindings.length > 0)

function stateOf(base: ConnectionRecord | undefined): PlatformKnowledgeState['state'] {
  if (!base) return 'none'
  if (base.disabled) return 'disabled'
  return base.shared.lastProbeResult?.ok ? 'active' : 'incomplete'
}

/** Once it stands it alone decides: switched off, it doesn't fall back to an earlier configuration. */
export function knowledgeFlag(app: App, { id }: CompanyRecord) {
  const state = stateOf(managedOf(app, id))
  return state === 'none' || state === 'incomplete' ? {} : { kovra_knowledge_service: state === 'active' }
}

function toState(app: App, company: CompanyRecord): PlatformKnowledgeState {
  const base = managedOf(app, company.id)
  const { credential, lastProbeResult, lastProbeAt } = base?.shared ?? EMPTY_ACCOUNT
  const kbId = base?.bindings[0]?.scope.kbIds?.[0]
  const step = credential ? 'verify' : kbId ? 'create_api_key' : 'create_knowledge_base'
  return {
    configured: true,
    state: stateOf(base),
    lastResult: lastProbeResult ? { ...lastProbeResult, step } : undefined,
    tenantId: base?.config.tenantId,
    kbId,
    keySetAt: credential?.setAt,
    modelsMetered: Boolean(credential),
    lastCheckedAt: lastProbeAt ?? undefined,
    envFallback: company.flagOverrides.kovra_knowledge_service === true && !base?.disabled,
    otherBinding: hasOtherBinding(app, company.id),
  }
}

const newKey = () => probed({ ...EMPTY_ACCOUNT, credential: { kind: 'api_key', setAt: now(), accepted: true } })

/** A tenant and its base, still without a key. */
export const createTenant = (app: App, companyId: string, more?: Partial<ConnectionRecord>) =>
  createConnection(app, {
    companyId,
    name: '平台知识库',
    type: 'viridar',
    managed: 'platform',
    credentialKinds: ['api_key'],
    config: { baseUrl: SERVICE_ADDRESS, tenantId: newId('tenant-') },
    bindings: [{ id: newId('binding-'), agentId: null, tools: [], scope: { kbIds: [newId('kb-')] } }],
    ...more,
  })

function provision(call: PersonCall): void {
  const { id } = companyAt(call)
  if (hasOtherBinding(call, id)) throw conflict('先撤销早期手工建立的知识库绑定。', 'other_binding')
  const base = managedOf(call, id) ?? createTenant(call, id)
  if (base.disabled) throw conflict('The connection is switched off', 'connection_disabled')
  if (stateOf(base) === 'active') return
  recordChange(call, 'platform_knowledge_provisioned', call.db.connections.update(base, { shared: newKey() }))
}

function change(call: PersonCall, kind: string, changes: Partial<ConnectionRecord>): void {
  const base = found(managedOf(call, companyAt(call).id), 'Knowledge base')
  recordChange(call, kind, call.db.connections.update(base, changes))
}

const PLACE = '/admin/kovra/companies/:companyId/platform-knowledge'

export const platformKnowledgeRoutes = [
  asOperator(`GET ${PLACE}`, (call) => ({ knowledge: toState(call, companyAt(call)) })),
  asOperator(`POST ${PLACE}`, provision),
  asOperator(`POST ${PLACE}/rotate-key`, (call) =>
    change(call, 'platform_knowledge_key_rotated', { shared: newKey() }),
  ),
  asOperator(`POST ${PLACE}/disable`, (call) => change(call, 'platform_knowledge_disabled', { disabled: true })),
]
