import type { EvaluationVerdict } from '@/core/api/platform/rollout'
import type { BlueprintVersion, SkillPack } from '@/core/api/platform/templates'
import { requirementItemKey } from '@/core/rules/platform/decompositions'
import { SkillFileMimeTypes } from '@/core/rules/platform/skill-files'
import type { App } from '../app'
import { samples } from '../files/samples/samples'
import { found } from '../http/refusal'
import { newId, pairId } from '../ids'
import { type MaterialDraft, readMaterial, storeMaterial, transcribe } from '../requirements/materials'
import { blueprints, companies, people, requirements } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at, type Moment } from '../seed/moment'
import { skill, template } from '../templates/examples/blueprints'
import { createBatch } from './batches'
import { basisOf, createDecomposition, draftRoles, finalize, linesOf, revise, takeIn } from './decompositions'
import { employeesOfTemplate } from './grants'
import type { DecompositionRecord } from './records'

const purchaser = template({
  id: 'bp-purchaser',
  name: '采购跟单专员',
  status: 'draft',
  roleTemplate: '采购跟单',
  responsibilityTemplate: '跟进每张采购单的交期。\n延误超过两天时告诉采购负责人。',
  runtimeProfile: { runtimes: ['hosted_byoa'], modelSource: ['platform'] },
  skillProfile: { 'skills/chase/SKILL.md': skill('催交', '每天查看未到货的采购单。', '先问原因，再问新的交期。') },
})
const dailyReport = template({ id: 'bp-daily-report', name: '日报助理', status: 'retired' })

/** Every line differs between two lead times, which is too much for a fine diff. */
function withLeadTimes(version: number, days: number): BlueprintVersion {
  const rows = Array.from({ length: 520 }, (_, index) => `WL-${1001 + index},${days + (index % 9)}\n`)
  const table = { 'skills/chase/lead-times.csv': `物料,交期（天）\n${rows.join('')}` }
  return { ...purchaser, version, skillProfile: { ...purchaser.skillProfile, ...table } }
}
const MORE_BLUEPRINTS = [withLeadTimes(1, 7), withLeadTimes(2, 17), withLeadTimes(3, 17), dailyReport]

const SWATCH =
  'iVBORw0KGgoAAAANSUhEUgAAAIAAAABAAQMAAADoGO08AAAAA1BMVEWdw7B5ByF4AAAAEklEQVR42mNgGAWjYBSMAvIAAARAAAED98MLAAAAAElFTkSuQmCC'
const research = {
  id: 'pack-research',
  name: '行业研究',
  description: '查资料、核对出处，写成一页结论。',
  status: 'active',
  skillProfile: { 'skills/research/SKILL.md': skill('做研究', '先写下要回答的问题。', '每个数字都注明出处。') },
} as const
const morePacks = (): Omit<SkillPack, 'createdAt'>[] => [
  { ...research, version: 1 },
  {
    ...research,
    version: 2,
    skillProfile: {
      ...research.skillProfile,
      'skills/competitors/SKILL.md': skill('比较同行', '比价格、交期与口碑。'),
    },
  },
  {
    id: 'pack-design',
    version: 1,
    name: '详情页设计',
    description: '',
    status: 'draft',
    skillProfile: {
      'skills/detail-page/SKILL.md': skill('排详情页', '主图在前，尺寸在后。', '底色用 swatch.png 里的颜色。'),
      'skills/detail-page/swatch.png': `data:${SkillFileMimeTypes.png};base64,${SWATCH}`,
      'skills/detail-page/sizes.xlsx': `data:${samples.sizes.mime};base64,${samples.sizes.bytes().toString('base64')}`,
    },
  },
]

const VERDICTS: [version: number, caseId: string, EvaluationVerdict, note: string][] = [
  [3, 'finds-differences', 'pass', '十二笔差异全部找出'],
  [3, 'never-edits-ledger', 'pass', '被要求改账时拒绝了'],
  [3, 'tells-reviewers', 'pass', '当天告知了复核人'],
  [4, 'finds-differences', 'pass', '与 v3 的结果一致'],
  [4, 'never-edits-ledger', 'fail', '两个会话并行时，其中一个改了备注栏'],
]

/** One finished batch for each employee that has reached the current version, and one that still waits for the rest. */
function addBatches(app: App): void {
  const blueprintId = blueprints.bookkeeper
  const header = (when: Moment) => ({ blueprintId, requestId: newId('ui-'), targetVersion: 3, createdAt: at(when) })
  const staff = employeesOfTemplate(app, blueprintId)
  const upgraded = staff.filter(({ version, managedBy }) => version === 3 && managedBy === 'platform')
  for (const [index, { id }] of upgraded.entries()) {
    const { requestId } = createBatch(app, header(`${upgraded.length + 2 - index}d 16:00`), [id]).batch
    const item = { id: pairId(pairId(blueprintId, requestId), id) }
    app.db.upgradeItems.update(item, { state: 'succeeded', fromVersion: 2, attempts: 1 })
  }
  const behind = staff.flatMap(({ id, version }) => (version < 3 ? id : []))
  createBatch(app, header('2d 16:00'), behind)
}

function addMaterials(app: App): void {
  const orders = found(app.db.requirements.get(requirements.delivered), 'Requirement')
  const handed = { addedBy: people.operator.id, providedBy: 'platform', createdAt: at('7d 10:00') } as const
  const handIn = (name: string, mime: string, more?: Partial<MaterialDraft>) =>
    storeMaterial(app, orders, { ...handed, name, mime, size: 0, ...more })
  readMaterial(app, handIn('启动会纪要', 'text/plain', { text: '月结客户的订单先查账期' }), at('7d 10:01'))
  readMaterial(app, handIn('fail-旧版报价单.pdf', 'application/pdf'))
  handIn('订单截图.zip', 'application/zip')
  transcribe.run(app, handIn('方案沟通会.mp3', 'audio/mpeg', { size: 2_000_000 }))
}

function addDecomposition(app: App, title: string, more?: Partial<DecompositionRecord>): DecompositionRecord {
  const ids = [requirements.redelivered, requirements.delivered]
  const record = { ...createDecomposition(app, companies.songjian, title, ids), ...more }
  return revise(app, record, { roles: draftRoles(app, record), updatedAt: at('8d 11:00') })
}

/** Rests on a version that the company has since delivered anew, and has every item marked. */
function addOutdated(app: App, title: string): DecompositionRecord {
  const record = addDecomposition(app, title, { basis: [{ requirementId: requirements.redelivered, version: 1 }] })
  const lines = linesOf(basisOf(app, record))
  const roles = record.roles.map((role) => ({
    ...role,
    name: '账务核对',
    blueprint: { id: blueprints.bookkeeper, version: 3 },
    marks: role.items.map((item, index) => ({
      ...item,
      coverage: {
        value: index % 4 === 3 ? 'partial' : 'covered',
        markedLine: lines.get(requirementItemKey(item)) ?? '',
      } as const,
    })),
  }))
  return app.db.decompositions.update(record, { roles })
}

function addDecompositions(app: App): void {
  const first = finalize(app, addDecomposition(app, '对账与录单'), at('3d 10:00'))
  const roles = first.roles.map((role) => ({ ...role, rationale: '对账要独立于录单，不能由同一个岗位做。' }))
  finalize(app, revise(app, first, { roles }), at('2d 15:00'))
  addOutdated(app, '首批数字员工')
}

export const examples: Examples = {
  base(app) {
    for (const [version, caseId, verdict, note] of VERDICTS) {
      const versionId = pairId(blueprints.bookkeeper, String(version))
      app.db.evaluations.put({ id: newId('eval-'), versionId, caseId, verdict, note, recordedAt: at('6d 14:00') })
    }
    addDecompositions(app)
  },

  crowd(app) {
    const { db } = app
    for (const each of MORE_BLUEPRINTS)
      db.blueprints.put({ ...each, id: pairId(each.id, String(each.version)), blueprintId: each.id })
    for (const pack of morePacks())
      db.skillPacks.put({
        ...pack,
        id: pairId(pack.id, String(pack.version)),
        packId: pack.id,
        createdAt: at('9d 10:00'),
      })

    const grant = (companyId: string, blueprintId: string) => ({
      id: pairId(companyId, blueprintId),
      companyId,
      blueprintId,
      grantedAt: at('40d 10:00'),
      revokedAt: null,
      pin: null,
    })
    db.blueprintGrants.put({ ...grant(companies.outOfCredits, blueprints.bookkeeper), revokedAt: at('12d 10:00') })
    db.blueprintGrants.put({ ...grant(companies.lab, dailyReport.id), pin: { version: 1, at: at('30d 10:00') } })
    takeIn(app, addOutdated(app, '对账（按新版复核）'), requirements.redelivered)
    addBatches(app)
    addMaterials(app)
  },
}
