import type { BlueprintStatus } from '@/core/api/platform/templates'
import type { App } from '../app'
import { pairId } from '../ids'
import { blueprints } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at } from '../seed/moment'

const TEMPLATES: [id: string, name: string, roleTemplate: string, versions: BlueprintStatus[]][] = [
  [blueprints.steward, '企业管家', '企业管家', ['active']],
  [blueprints.general, '通用员工', '通用助理', ['active']],
  [blueprints.bookkeeper, '账务核对专员', '账务核对', ['deprecated', 'active', 'active', 'draft']],
  [blueprints.care, '客户服务专员', '客户服务', ['active']],
]

function base({ db }: App): void {
  for (const [blueprintId, name, roleTemplate, versions] of TEMPLATES) {
    for (const [index, status] of versions.entries()) {
      const version = index + 1
      db.blueprints.put({ id: pairId(blueprintId, String(version)), blueprintId, version, name, roleTemplate, status })
    }
  }
}

/** Each company may use the templates that its employees were made from. */
function grantThoseInUse({ db }: App): void {
  for (const { companyId, blueprint } of db.employees.all()) {
    if (!blueprint || db.blueprintGrants.get(pairId(companyId, blueprint.id))) continue
    const grant = { companyId, blueprintId: blueprint.id, grantedAt: at('120d 9:00'), revokedAt: null, pin: null }
    db.blueprintGrants.put({ id: pairId(companyId, blueprint.id), ...grant })
  }
}

export const examples: Examples = { base, last: grantThoseInUse }
