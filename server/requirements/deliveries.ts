import type { DeliveredContent, RequirementItem } from '@/core/api/live/requirements'
import { requirementItemText } from '@/core/rules/live/requirements'
import type { App } from '../app'
import { conflict } from '../http/refusal'
import { now } from '../time'
import type { RequirementRecord } from './records'
import { versionOf } from './versions'

export function deliver(app: App, requirement: RequirementRecord, version: number, by: string, at = now()) {
  if (version !== requirement.confirmedVersion) throw conflict('This version is not the confirmed one', 'not_confirmed')
  if (version === requirement.deliveries[0]?.version) throw conflict('It was delivered already', 'already_delivered')
  const deliveries = [{ version, deliveredBy: by, deliveredAt: at }, ...requirement.deliveries]
  return app.db.requirements.update(requirement, { deliveries })
}

const kindsOf = ({ sources }: RequirementItem) => [
  ...new Set(sources.map(({ kind }) => (kind === 'call' ? ('interview' as const) : kind))),
]

/** All that the platform may read of a requirement. Nothing for a version that was never delivered. */
export function deliveredContent(
  app: App,
  requirement: RequirementRecord,
  version = requirement.deliveries[0]?.version,
): DeliveredContent | null {
  const delivery = requirement.deliveries.find((each) => each.version === version)
  const content = delivery && versionOf(app, requirement, delivery.version)?.content
  if (!content) return null
  const blocks = Object.entries(content).map(([block, items]) => [
    block,
    items
      .filter(({ confirmed }) => confirmed)
      .map((item) => ({ id: item.id, line: requirementItemText(block, item), sourceKinds: kindsOf(item) })),
  ])
  const withheld = Object.values(content).flatMap((items) => items.filter(({ confirmed }) => !confirmed)).length
  return { blocks: Object.fromEntries(blocks), withheld }
}
