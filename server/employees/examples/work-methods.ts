import type { WorkMethodStatus } from '@/core/api/knowledge/work-methods'
import type { App } from '../../app'
import { companies, conversations } from '../../seed/handles'
import { at, type Moment } from '../../seed/moment'
import type { MethodVersionRecord } from '../records'
import { isUndecided } from '../work-methods'
import { exampleEmployee } from './memories'

type Version = [
  id: string,
  status: WorkMethodStatus,
  changeKind: string,
  rules: string[],
  when: Moment,
  more?: Partial<MethodVersionRecord>,
]

/** Each builds on the last one before it that was confirmed. */
function addMethod(
  app: App,
  employeeId: string,
  about: Pick<MethodVersionRecord, 'skillName' | 'title' | 'description' | 'conversationId'>,
  versions: Version[],
): void {
  const { companyId } = exampleEmployee(app, employeeId)
  let confirmed = 0
  for (const [id, status, changeKind, rules, when, more] of versions) {
    const body = `---\nname: ${about.skillName}\n---\n${rules.map((rule, index) => `${index + 1}. ${rule}`).join('\n')}`
    const baseVersion = confirmed || null
    const outcome = isUndecided(status)
      ? { version: null, expiresAt: at(when) }
      : { version: ++confirmed, decidedAt: at(when), decidedBy: companyId === companies.harbor ? 'maya' : 'lin' }
    app.db.methodVersions.put({
      ...about,
      id,
      companyId,
      employeeId,
      status,
      changeKind,
      body,
      baseVersion,
      readCount: 0,
      ...outcome,
      ...more,
    })
  }
}

const TONE = ['不用“匠心”“臻品”这类词。', '一句话不超过二十五个字。', '先说手感，再说工艺。']
const CHECKS = ['尺寸和克重以当天的核对表为准。', '包邮统一写“满 199 元包邮”。', '主图第一张不加字。']
const TITLES = ['标题以节气开头。', '不超过十八个字。']
const SHORTER = '一句话不超过二十个字。'
const PRICES = '价格改动先私下告诉林晓。'

// biome-ignore format: one version a line
export function addWorkMethods(app: App): void {
  addMethod(app, 'yan', { skillName: 'copy-tone', title: '详情页文案口吻', description: '写商品详情页时的用词和顺序。', conversationId: conversations.everyone }, [
    ['method-tone-first', 'retired', 'rewrite', TONE.slice(0, 2), '20d 10:00', { readCount: 37 }],
    ['method-tone', 'active', 'rule_add', TONE, '4d 9:50', { ruleNo: 3, ruleText: TONE[2], direct: true }],
    ['method-tone-shorter', 'pending', 'rule_replace', TONE.with(1, SHORTER), '-5d 10:20', { ruleNo: 2, ruleText: SHORTER, previousRuleText: TONE[1] }],
    ['method-tone-expired', 'pending', 'rule_remove', TONE.slice(1), '1d 9:00', { ruleNo: 1, previousRuleText: TONE[0] }],
  ])
  addMethod(app, 'yan', { skillName: 'launch-checks', title: '上新前核对清单', conversationId: conversations.launch }, [
    ['method-checks-first', 'retired', 'rewrite', CHECKS, '30d 11:00', { readCount: 52 }],
    ['method-checks-stop', 'retired', 'disable', CHECKS, '18d 15:00'],
    ['method-checks', 'active', 'restore', CHECKS, '12d 9:30'],
    ['method-checks-private', 'waiting_consent', 'rule_add', [...CHECKS, PRICES], '-6d 15:00', { ruleNo: 4, ruleText: PRICES, consentOf: 'lin', conversationId: conversations.withWriter }],
  ])
  addMethod(app, 'yan', { skillName: 'post-titles', title: '公众号标题格式' }, [
    ['method-titles-first', 'retired', 'rewrite', TITLES, '60d 10:00', { readCount: 14 }],
    ['method-titles', 'active', 'disable', TITLES, '25d 10:00'],
  ])
}

const LABELS = ['Name the taste before the origin.', 'Three tasting notes at most.']

// biome-ignore format: one version a line
export function addEnglishWorkMethods(app: App): void {
  addMethod(app, 'juniper', { skillName: 'bag-labels', title: 'Writing a bag label', conversationId: conversations.englishGroup }, [
    ['method-labels', 'active', 'rewrite', LABELS, '9d 10:00', { readCount: 22, lastReadAt: at('1h') }],
    ['method-labels-brew', 'pending', 'rule_add', [...LABELS, 'Say how it is best brewed.'], '-6d 12:00', { ruleNo: 3, ruleText: 'Say how it is best brewed.' }],
  ])
}
