import { ASSET_LISTS } from '@/core/rules/knowledge/assets'
import type { Feature } from '../feature'
import { inCompany } from '../http/route'
import { knowledgeLineage, workItemLineage } from './lineage'
import { isOffered, listAssets } from './lists'

export const assets: Feature = {
  routes: [
    inCompany('GET /kovra/assets', (call) => ({
      role: call.member.role,
      lists: ASSET_LISTS.map((list) => ({ list, available: isOffered(call, list) })),
    })),
    ...ASSET_LISTS.map((list) => inCompany(`GET /kovra/assets/${list}`, (call) => listAssets(call, list))),
    inCompany('GET /kovra/assets/knowledge/:id/lineage', knowledgeLineage),
    inCompany('GET /kovra/assets/work-items/:id/lineage', workItemLineage),
  ],
}
