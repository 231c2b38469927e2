import type { App } from '../../app'
import { grantAccess } from '../../company/access'
import type { Grantee } from '../../employees/records'
import { found } from '../../http/refusal'
import { pairId } from '../../ids'
import { blueprints, companies, departments as ids } from '../handles'
import { at } from '../moment'

const companyId = companies.songjian

const departments: [id: string, name: string, parentId: string | null, headUserId: string | null, costCenterCode: string | null, members: string[]][] = [
  [ids.shop, '网店', null, 'zhou', 'CC-100', ['zhou', 'he']],
  [ids.making, '制作部', null, 'lin', 'CC-200', ['chen', 'shen']],
  [ids.kilns, '窑房', ids.making, 'gu', 'CC-210', ['gu']],
  [ids.glazes, '釉料组', ids.kilns, null, null, []],
  [ids.supply, '供应链', null, null, 'CC-300', []],
  [ids.finance, '财务', null, 'lin', 'CC-400', []],
  [ids.archived, '市集', null, null, null, []],
]

const positions: [code: string, name: string, blueprintId: string | null][] = [
  ['content', '内容运营', null],
  ['books', '账务核对', blueprints.bookkeeper],
  ['care', '客户服务', blueprints.care],
  ['market', '市集助理', null],
]

const everyone: Grantee = { type: 'company', id: '' }
const user = (id: string): Grantee => ({ type: 'user', id })

const grants: Record<string, Grantee[]> = {
  guan: [everyone],
  yan: [everyone],
  qing: [everyone],
  mei: [everyone],
  zhu: [everyone],
  mo: [everyone],
  shi: ['gu', 'chen'].map(user),
  you: ['gu', 'shen', 'chen'].map(user),
}

export function addOrganisation(app: App): void {
  const { db } = app
  const marketClosed = at('40d 18:00')
  for (const [id, name, parentId, headUserId, costCenterCode, members] of departments) {
    db.departments.put({ id, companyId, name, parentId, headUserId, costCenterCode, archivedAt: id === ids.archived ? marketClosed : null })
    for (const userId of members) db.members.update({ id: pairId(companyId, userId) }, { departmentId: id })
  }
  for (const [code, name, blueprintId] of positions) {
    db.positions.put({ id: pairId(companyId, code), companyId, code, name, blueprintId, archivedAt: code === 'market' ? marketClosed : null })
  }
  for (const [id, grantees] of Object.entries(grants)) {
    for (const grantee of grantees) grantAccess(app, found(db.employees.get(id), id), grantee, { grantedBy: 'lin' })
  }
  const writer = found(db.employees.get('yan'), 'yan')
  grantAccess(app, writer, user('chen'), { right: 'control', grantedBy: 'lin' })
  grantAccess(app, writer, user('he'), { right: 'view', grantedBy: 'zhou' })
}
