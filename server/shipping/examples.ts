import type { FeatureStatus, Verification } from '@/core/api/work/shipping'
import type { App } from '../app'
import { companies } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at } from '../seed/moment'
import { createFeature } from './features'
import type { ReleaseRecord } from './records'

type Example = [
  FeatureStatus,
  title: string,
  problem: string,
  desiredOutcome: string,
  squares?: Verification['status'][],
]

const PASSED: Verification['status'][] = ['passed', 'passed', 'passed']
const RELEASES: Partial<Record<FeatureStatus, Partial<ReleaseRecord>[]>> = {
  ready: [{ status: 'planned' }],
  releasing: [{ status: 'running' }],
  watching: [{}, { environment: 'production', readbackStatus: 'pending' }],
}

function add(app: App, companyId: string, [builder, ownerId]: [string, string], examples: Example[]): void {
  for (const [index, [status, title, problem, desiredOutcome, squares = []]] of examples.entries()) {
    const feature = createFeature(app, companyId, {
      title,
      problem,
      desiredOutcome,
      contractSummary: '',
      builderIds: [builder],
    })
    const releases = (RELEASES[status] ?? []).map(
      (release, number): ReleaseRecord => ({
        id: `${feature.id}-release-${number}`,
        environment: 'staging',
        version: `v1.${index}.${number}`,
        commitSha: null,
        status: 'succeeded',
        releaseNotes: desiredOutcome,
        rollbackPlan: `git revert v1.${index}.${number}`,
        readbackStatus: null,
        readbackDueAt: release.readbackStatus ? at('5h') : null,
        baseline: [],
        log: [],
        ...release,
      }),
    )
    const verifications = feature.verifications.map((square, number) => {
      const status = squares[number]
      return status ? { ...square, status, ownerId } : square
    })
    app.db.shippingFeatures.update(feature, { status, releases, verifications, updatedAt: at(`${index + 1}h`) })
  }
}

// biome-ignore format: one feature a line
export const examples: Examples = {
  history: (app) => add(app, companies.songjian, ['yan', 'zhou'], [
    ['verifying', '预售页限购', '上次开售有人一次拍走二十套。', '每人最多两套，超出时说明原因。', ['passed', 'failed', 'running']],
    ['watching', '偏远地区运费', '包邮规则没有区分偏远地区。', '下单前就能看到准确的运费。', PASSED],
    ['releasing', '破损补发自助登记', '补发全靠客服手工记录。', '客人上传照片即可登记补发。', PASSED],
    ['ready', '到货提醒', '缺货后客人只能反复来问。', '补货时自动通知登记过的客人。', PASSED],
    ['building', '礼盒刻字', '企业客户的刻字要求散在聊天里。', '下单时填写并预览刻字。'],
    ['draft', '老客积分', '复购的客人没有任何回馈。', '复购两次即可兑换茶样。'],
  ]),
  harbor: (app) => add(app, companies.harbor, ['juniper', 'tom'], [
    ['verifying', 'Pause a subscription', 'Customers cancel when they only want a break.', 'A subscription can rest for up to three months.', ['passed', 'running']],
    ['watching', 'Roast date on the label', 'Cafés keep asking how fresh a bag is.', 'Every label shows its roast date.', PASSED],
  ]),
}
