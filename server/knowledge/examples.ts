import type { App } from '../app'
import { audit } from '../company/audit'
import { textOf } from '../documents/text'
import { found } from '../http/refusal'
import { hashOf } from '../ids'
import { addChats } from '../seed/chat'
import { companies, departments, documents, knowledge, people } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at, type Moment } from '../seed/moment'
import { COMPANY_SCOPE } from './access'
import type { ConsentRecord, KnowledgeRecord } from './records'
import { addVersion, type Draft } from './review'
import { lineOf, publishedIn } from './versions'

type Example = Pick<Draft, 'title' | 'content' | 'proposedBy'> & Partial<Draft>

/** Adds versions to a company: published by `reviewedBy`, unless they say otherwise. */
function shelfOf(app: App, companyId: string, reviewedBy: string) {
  return (when: Moment, example: Example): KnowledgeRecord => {
    const { status = 'published', proposedBy } = example
    const time = at(when)
    const source = { type: app.db.employees.get(proposedBy) ? 'agent' : 'text', id: proposedBy } as const
    const item = addVersion(app, {
      companyId,
      source,
      scope: COMPANY_SCOPE,
      createdAt: time,
      ...example,
      status: 'candidate',
    })
    const log = (kind: string, actorId: string) =>
      audit(app, {
        kind,
        companyId,
        actorId,
        objectId: item.id,
        detail: { title: item.title, version: item.version },
        forCompany: true,
        at: time,
      })
    if (status === 'candidate') return item
    log(status === 'rejected' ? 'knowledge_item_rejected' : 'knowledge_item_approved', reviewedBy)
    const reviewed = app.db.knowledge.update(item, { reviewedBy, reviewedAt: time })
    if (status === 'approved' || status === 'rejected') return app.db.knowledge.update(reviewed, { status })
    const old = publishedIn(lineOf(app, item))
    if (old) app.db.knowledge.update(old, { status: 'retired', retiredAt: time, supersededBy: item.id })
    return app.db.knowledge.update(item, { status, publishedAt: time, ownerId: reviewedBy, supersedesId: old?.id })
  }
}

function fromDocument(app: App, id: string, earlier = (text: string) => text): Example {
  const document = found(app.db.documents.get(id), id)
  const { title, createdBy: proposedBy, projectId = null, workItemId = null } = document
  const content = earlier(textOf(app, document))
  return {
    title,
    content,
    proposedBy,
    projectId,
    workItemId,
    draftHash: hashOf(content),
    source: { type: 'document', id },
  }
}

function ask(
  app: App,
  companyId: string,
  when: Moment,
  consent: Omit<ConsentRecord, 'companyId' | 'scope' | 'state' | 'createdAt'>,
) {
  app.db.consents.put({ companyId, scope: COMPANY_SCOPE, state: 'pending', createdAt: at(when), ...consent })
}

function base(app: App): void {
  const add = shelfOf(app, companies.songjian, people.admin.id)
  const glazes = { scope: { type: 'project', id: 'p-kiln' }, assetKind: 'sop' } as const
  const lastWeek = (text: string) => text.replace('~~10~~ 8', '10')
  const first = add('60d 10:00', {
    ...fromDocument(app, documents.edited, (text) => lastWeek(text).replace('1,280', '1,270')),
    ...glazes,
    hits: 41,
  })
  add('12d 15:30', {
    ...fromDocument(app, documents.edited, lastWeek),
    ...glazes,
    id: knowledge.revertible,
    lineId: first.id,
    hits: 18,
    verifiedAt: at('6d 9:00'),
    verifiedBy: 'gu',
  })
  const tone = add('1d 15:20', { ...fromDocument(app, documents.published), assetKind: 'sop', hits: 27 })
  add('5d 15:40', {
    ...fromDocument(app, documents.inReview),
    id: knowledge.inReview,
    status: 'candidate',
    assetKind: 'sop',
    confidence: 0.86,
  })

  const shipping = { title: '包邮规则', assetKind: 'decision' } as const
  const rule = add('30d 11:00', {
    ...shipping,
    proposedBy: 'zhou',
    content: '# 包邮规则\n\n单笔满 299 元包邮，不分地区。',
    hits: 64,
  })
  add('3h', {
    ...shipping,
    id: knowledge.rewrite,
    lineId: rule.id,
    status: 'candidate',
    proposedBy: 'mei',
    confidence: 0.62,
    linesTidied: 2,
    content: '# 偏远地区运费\n\n- 新疆、西藏、青海每件加收 25 元\n- 港澳台按实际运费到付',
  })
  add('2d 10:10', {
    id: knowledge.unpublishable,
    status: 'approved',
    publishError: 'upstream_timeout',
    proposedBy: 'qing',
    title: '开票信息核对',
    content: '开专票前核对税号、开户行和账号；普票只要抬头和税号。',
  })
  const care = add('20d 14:00', {
    id: knowledge.withoutDocument,
    proposedBy: 'mei',
    consentedBy: 'he',
    title: '开片不是裂纹',
    content: '青釉用久了会出现细纹，叫开片，不漏水，不影响使用。客人问起时先发对比图。',
    hits: 33,
    refs: [
      { kind: 'url', id: 'https://songjian.example/care' },
      { kind: 'knowledge_item', id: tone.id },
    ],
  })
  add('8d 16:00', {
    proposedBy: 'shen',
    title: '主图拍摄参数',
    content: '侧光 45 度，灰卡校色，背景用月白棉布。',
    scope: { type: 'project', id: 'p-spring' },
    source: { type: 'work_item', id: 'wi-photos' },
    workItemId: 'wi-photos',
    hits: 5,
  })
  add('25d 9:30', {
    id: knowledge.ofDepartment,
    proposedBy: 'you',
    title: '釉浆比重',
    content: '青釉 1.48，月白 1.52。每次上釉前搅匀再测。',
    scope: { type: 'department', id: departments.kilns },
    hits: 12,
  })
  add('7d 10:00', {
    status: 'rejected',
    proposedBy: 'lin',
    title: '老客一律九折',
    content: '回购三次以上的客人一律九折。',
    reviewNote: '新品不打折，先把范围写清楚。',
  })
  add('70d 10:00', {
    status: 'retired',
    proposedBy: 'lin',
    title: '春节发货安排',
    content: '腊月廿六停发，正月初八恢复。',
    retiredAt: at('40d 9:00'),
    retiredReason: '春节已过',
  })

  const toOwner = { userId: people.owner.id }
  ask(app, companies.songjian, '4d 9:25', {
    ...toOwner,
    id: knowledge.consent,
    employeeId: 'yan',
    title: '详情页文案口吻',
    content: '写给第一次买手作茶器的人看：不用行话，非用不可就跟一句解释。',
  })
  ask(app, companies.songjian, '1d 11:00', {
    ...toOwner,
    id: knowledge.revisingConsent,
    employeeId: 'mei',
    lineId: care.lineId,
    title: care.title,
    content: `${care.content}\n\n用茶水养过的开片会变成金色，这是正常的。`,
  })
  const notice = (noticeKind: string, itemId: string, text: string) => ({ kind: 'notice', noticeKind, itemId, text })
  addChats(app, companies.songjian, [
    {
      id: knowledge.chat,
      title: '知识整理',
      members: ['lin', 'zhou', 'mei', 'qing', 'yan'],
      lines: [
        ['26d 9:00', 'yan', '上新前要核对的几件事，我整理成了清单。', { learnedSkillVersionId: 'method-checks' }],
        ['26d 9:10', 'yan', '这条用词规矩还要留着吗？', { learnedSkillVersionId: 'method-tone-expired' }],
        ['26d 9:20', 'yan', '句子再短一点更好读，想改一条规矩。', { learnedSkillVersionId: 'method-tone-shorter' }],
        ['26d 9:30', 'yan', '有一条来自私聊，要林晓同意才能记下。', { learnedSkillVersionId: 'method-checks-private' }],
        [
          '26d 10:10',
          'qing',
          notice('knowledge_review', knowledge.unpublishable, '青简提交了《开票信息核对》，待有审核权的人处理。'),
        ],
        [
          '26d 11:00',
          'mei',
          notice('knowledge_consent', knowledge.revisingConsent, '小荷想更新一条知识，需要林晓同意。'),
        ],
        [
          '26d 14:30',
          'mei',
          notice('knowledge_review', knowledge.rewrite, '小荷提交了《包邮规则》的新版本，待有审核权的人处理。'),
        ],
      ],
    },
  ])
}

function harbor(app: App): void {
  const add = shelfOf(app, companies.harbor, people.englishOwner.id)
  add('1d 16:10', { ...fromDocument(app, 'doc_voice'), assetKind: 'sop', hits: 14 })
  add('90m', { ...fromDocument(app, 'doc_terms'), status: 'candidate', assetKind: 'decision', confidence: 0.91 })
  add('15d 9:00', {
    proposedBy: 'tom',
    title: 'Resting times',
    content: 'Filter roasts rest for four days before they ship, espresso for seven.',
    hits: 22,
  })
  ask(app, companies.harbor, '5h', {
    id: 'consent-decaf',
    userId: people.englishOwner.id,
    employeeId: 'juniper',
    title: 'How we talk about decaf',
    content: 'Describe decaf like any other coffee: taste first. Mention the process once, at the end.',
  })
}

function crowd(app: App): void {
  const add = shelfOf(app, companies.lab, people.labOwner.id)
  const proposedBy = people.labMember.id
  for (let number = 1; number <= 70; number++) {
    add(`${90 - number}d 10:00`, {
      proposedBy,
      title: `试片 ${number} 号的配方`,
      content: `长石 ${30 + (number % 20)}%，烧到 ${1200 + number} ℃。`,
      hits: number % 9,
    })
  }
  const lines = (line: (number: number) => string) =>
    Array.from({ length: 400 }, (_, number) => line(number)).join('\n')
  const log = { proposedBy, title: '探头校准记录' }
  const { lineId } = add('9d 10:00', {
    ...log,
    content: lines((number) => `- 第 ${number} 次校准：读数正常，无需调整`),
  })
  add('1d 10:00', { ...log, lineId, status: 'candidate', content: lines(() => '- 已改用自动记录') })
}

export const examples: Examples = { base, harbor, crowd }
