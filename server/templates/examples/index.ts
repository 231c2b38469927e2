import type { App } from '../../app'
import { pairId } from '../../ids'
import { blueprints, companies } from '../../seed/handles'
import type { Examples } from '../../seed/layers'
import { at } from '../../seed/moment'
import { BLUEPRINTS, SKILL_PACKS } from './blueprints'

function grant({ db }: App, companyId: string, blueprintId: string): void {
  const id = pairId(companyId, blueprintId)
  if (db.blueprintGrants.get(id)) return
  db.blueprintGrants.put({ id, companyId, blueprintId, grantedAt: at('120d 9:00'), revokedAt: null, pin: null })
}

function base(app: App): void {
  for (const version of BLUEPRINTS)
    app.db.blueprints.put({ ...version, id: pairId(version.id, String(version.version)), blueprintId: version.id })
  for (const pack of SKILL_PACKS)
    app.db.skillPacks.put({
      ...pack,
      id: pairId(pack.id, String(pack.version)),
      packId: pack.id,
      createdAt: at('30d 10:00'),
    })
  for (const id of [blueprints.bookkeeper, blueprints.derived]) grant(app, companies.songjian, id)
}

/** Each company may use the templates that its employees were made from. */
function grantThoseInUse(app: App): void {
  for (const { companyId, blueprint } of app.db.employees.all()) if (blueprint) grant(app, companyId, blueprint.id)
}

export const examples: Examples = { base, last: grantThoseInUse }
