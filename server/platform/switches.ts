// What operators switch for a company: its flags and its engines.
import type { DirectConnectorTrainerList, EngineSettings } from '@/core/api/platform/companies'
import { AlwaysOnFlags, ContractDerivedFlags } from '@/core/rules/company/flags'
import { COMPATIBILITY_ENGINES } from '@/core/rules/platform/model-pins'
import { isOneOf } from '@/core/rules/values'
import { audit } from '../company/audit'
import { flagsOf, onFlagSwitched } from '../company/flags'
import { employeesOf, nameOf } from '../company/participants'
import { companyAt } from '../http/operator'
import { conflict, invalid } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'

/** `undefined` takes the override away. */
function override(call: PersonCall, enabled: boolean | undefined): void {
  const company = companyAt(call)
  const key = call.param('key')
  if (!/^kovra_\w{1,80}$/.test(key)) throw invalid('There is no such flag')
  if (key === 'kovra_ui_shell') throw conflict('production shell is always enabled')
  if (isOneOf([...AlwaysOnFlags, ...ContractDerivedFlags], key))
    throw conflict('This flag is not switched by operators')
  const { [key]: before, ...others } = company.flagOverrides
  if (before === enabled) return
  call.db.companies.update(company, { flagOverrides: enabled === undefined ? others : { ...others, [key]: enabled } })
  onFlagSwitched.run(call, company.id, key)
  audit(call, {
    kind: 'flag_change',
    companyId: company.id,
    objectId: key,
    detail: { before: { [key]: before ?? 'default' }, after: { [key]: enabled ?? 'default' } },
  })
}

const SANDBOXED = ['claude', 'codex']
const RISK = {
  version: '2026-01',
  text: '兼容档引擎不经沙箱运行：\n能读写所在电脑上的一切，能联网，在物理电脑上还能访问客户内网。\n平台的工具约束与审批对它不生效。请先取得客户的书面同意。',
}

function engineSettings(call: PersonCall): EngineSettings {
  const {
    id,
    policies: { engines: enabled = [] },
  } = companyAt(call)
  const affected = employeesOf(call, id).flatMap(({ id: agentId, name, config: { engine, computerId = null } }) => {
    if (!engine || ![...SANDBOXED, ...COMPATIBILITY_ENGINES].includes(engine)) return []
    const computer = call.db.computers.get(computerId)
    const isItsOwn = isOneOf(['dedicated', 'vm_guest'], computer?.placement?.role)
    const misplaced = computer?.kind === 'vps' || (COMPATIBILITY_ENGINES.includes(engine) && !isItsOwn)
    const reason = enabled.includes(engine) ? misplaced && 'engine_needs_own_computer' : 'engine_not_enabled'
    return reason ? [{ agentId, name, engine, computerId, reason }] : []
  })
  return {
    enabled,
    enableable: SANDBOXED,
    compatEnableable: COMPATIBILITY_ENGINES,
    risk: RISK,
    enforced: flagsOf(call, id).kovra_multi_engine,
    affected,
  }
}

function putEngines(call: PersonCall): void {
  const company = companyAt(call)
  const before = company.policies.engines ?? []
  const engines = [...new Set(call.body.texts('engines'))]
  const acknowledged = call.body
    .objects('acknowledge')
    .filter((each) => each.text('textVersion') === RISK.version)
    .map((each) => each.text('engine'))
  for (const engine of engines.filter((each) => !before.includes(each) && !SANDBOXED.includes(each))) {
    if (!COMPATIBILITY_ENGINES.includes(engine)) throw invalid(`${engine} cannot be enabled`)
    if (!acknowledged.includes(engine))
      throw conflict('The current risk statement must be acknowledged first', 'risk_not_acknowledged')
  }
  call.db.companies.update(company, { policies: { ...company.policies, engines } })
  const detail = { before, after: engines, ...(acknowledged.length > 0 && { acknowledged, textVersion: RISK.version }) }
  audit(call, { kind: 'company_engines_changed', companyId: company.id, objectId: company.id, detail })
}

export const switchRoutes = [
  asOperator('PUT /admin/kovra/companies/:companyId/flags/:key', (call) => override(call, call.body.flag('enabled'))),
  asOperator('DELETE /admin/kovra/companies/:companyId/flags/:key', (call) => override(call, undefined)),
  asOperator('GET /admin/kovra/companies/:companyId/engines', engineSettings),
  asOperator('PUT /admin/kovra/companies/:companyId/engines', putEngines),
  asOperator(
    'GET /admin/kovra/companies/:companyId/direct-connectors/trainers',
    (call): DirectConnectorTrainerList => ({
      employees: employeesOf(call, companyAt(call).id)
        .filter(({ trainerIds }) => trainerIds.length > 0)
        .map(({ id, name, role, trainerIds }) => ({
          agentId: id,
          agentName: name,
          role,
          trainers: trainerIds.map((each) => ({ name: nameOf(call, each) ?? each })),
        })),
    }),
  ),
]
