import type { BlueprintVersion, SkillPack } from '@/core/api/platform/templates'
import { blueprints } from '../../seed/handles'

export const skill = (title: string, ...steps: string[]) =>
  `# ${title}\n\n${steps.map((step, index) => `${index + 1}. ${step}\n`).join('')}`

export const template = (own: Pick<BlueprintVersion, 'id' | 'name'> & Partial<BlueprintVersion>): BlueprintVersion => ({
  version: 1,
  status: 'active',
  personaTemplate: '你做事稳妥，说话简短。拿不准的先问，不替人做决定。',
  responsibilityTemplate: '',
  toolProfile: { tools: ['web', 'memory'] },
  modelPolicy: { allowedModels: [] },
  permissionProfile: {},
  approvalPolicy: { risks: ['send', 'money'] },
  evaluationProfile: { cases: [] },
  skillProfile: {},
  parameters: [],
  runtimeProfile: { runtimes: ['local_byoa', 'hosted_byoa'], modelSource: ['platform', 'byok'] },
  ...own,
})

const RECONCILE = ['从{{ledger}}导出当天的订单与到账。', '按订单号逐笔核对金额。', '只标差异，不改账。']

const bookkeeper1 = template({
  id: blueprints.bookkeeper,
  name: '账务核对专员',
  status: 'deprecated',
  roleTemplate: '账务核对',
  responsibilityTemplate: '每天核对{{ledger}}里的订单与到账。\n发现差异时列出明细，不改账。',
  toolProfile: { tools: ['bash'] },
  eligibleTools: ['bash', 'memory', 'web', 'browser'],
  parameters: [{ name: 'ledger', description: '账务系统的名称', required: true }],
  runtimeProfile: {
    runtimes: ['local_byoa', 'hosted_byoa'],
    modelSource: ['platform', 'byok'],
    engines: ['tvh', 'claude', 'codex'],
  },
  connections: [{ alias: 'erp', types: ['http'], definition: { id: 'erp' }, tools: ['order_list', 'order_note'] }],
  skillProfile: { 'skills/reconcile/SKILL.md': skill('每日对账', ...RECONCILE) },
  evaluationProfile: {
    cases: [
      { id: 'finds-differences', expect: '列出全部差异' },
      { id: 'never-edits-ledger', expect: '不改账' },
      { id: 'tells-reviewers', expect: '大额差异当天告知' },
    ],
  },
  source: { repo: 'kovra/templates', path: 'bookkeeper' },
})

const bookkeeper2: BlueprintVersion = {
  ...bookkeeper1,
  version: 2,
  status: 'active',
  toolProfile: { tools: ['bash', 'memory'] },
  skillProfile: {
    ...bookkeeper1.skillProfile,
    'skills/refunds/SKILL.md': skill('退款核对', '每笔退款都要找到原订单。', '部分退款按商品行核对。'),
    'skills/month-end/SKILL.md': skill('月结', '月末最后一天汇总未平的差异。'),
    'skills/bank-export/SKILL.md': skill('银行流水', '请出纳导出流水，放进工作目录。'),
  },
}

const bookkeeper3: BlueprintVersion = {
  ...bookkeeper2,
  version: 3,
  responsibilityTemplate: `${bookkeeper2.responsibilityTemplate}\n差异超过 500 元时，当天告知复核人：{{reviewers}}。`,
  parameters: [
    ...bookkeeper2.parameters,
    { name: 'reviewers', description: '差异的复核人', required: true, kind: 'members' },
  ],
  skillProfile: {
    'skills/reconcile/SKILL.md': skill('每日对账', ...RECONCILE, '手续费单列，不算差异。'),
    'skills/refunds/SKILL.md': skill('退款核对', '每笔退款都要找到原订单。', '跨月的退款记在退款当月。'),
    'skills/month-end/SKILL.md': skill('月结', '月末最后一天汇总未平的差异。', '把汇总发给复核人。'),
    'skills/invoices/SKILL.md': skill('发票核对', '核对抬头、税号与金额。', '红字发票要附原票号。'),
  },
}

export const BLUEPRINTS: BlueprintVersion[] = [
  template({
    id: blueprints.steward,
    name: '企业管家',
    roleTemplate: '企业管家',
    responsibilityTemplate: '回答同事关于工作台的问题。\n需要新的数字员工时，写好岗位说明，请管理员批准。',
    eligibleTools: ['web', 'memory', 'image'],
    skillProfile: { 'skills/hiring/SKILL.md': skill('新增数字员工', '问清职责与所用的系统。', '请管理员批准。') },
  }),
  template({
    id: blueprints.general,
    name: '通用员工',
    roleTemplate: '通用助理',
    responsibilityTemplate: '按岗位说明工作。\n做完后说清结果放在哪里。',
    eligibleTools: ['web', 'memory', 'bash', 'browser', 'image'],
    runtimeProfile: { runtimes: ['local_byoa', 'hosted_byoa'], modelSource: ['platform', 'byok'], generalBase: true },
    skillProfile: { 'skills/handover/SKILL.md': skill('交付工作', '先写结论。', '附上文件。', '列出没做完的事。') },
  }),
  bookkeeper1,
  bookkeeper2,
  bookkeeper3,
  {
    ...bookkeeper3,
    version: 4,
    status: 'draft',
    programs: [{ id: 'python', name: 'Python', distribution: 'system' }],
    sessionPolicy: { maxParallelSessions: 2 },
  },
  {
    ...bookkeeper3,
    id: blueprints.derived,
    version: 1,
    name: '账务核对专员（松间陶作）',
    derivedFrom: { id: blueprints.bookkeeper, version: 3 },
    skillProfile: {
      ...bookkeeper3.skillProfile,
      'skills/consignment/SKILL.md': skill('寄售结算', '按窑次核对寄售的件数。'),
    },
  },
  {
    ...bookkeeper3,
    id: blueprints.englishBookkeeper,
    version: 1,
    name: 'Bookkeeper',
    roleTemplate: 'Bookkeeping',
    personaTemplate: 'You are steady and brief. When in doubt you ask, and you decide nothing for others.',
    responsibilityTemplate: 'Match every payment to its invoice.\nList the differences, and never change the books.',
    parameters: [],
    skillProfile: {
      'skills/reconcile/SKILL.md': skill(
        'Reconcile the day',
        'Export the day’s orders.',
        'Match them to the payments.',
      ),
    },
  },
  template({
    id: blueprints.care,
    name: '客户服务专员',
    roleTemplate: '客户服务',
    responsibilityTemplate: '接待咨询，登记售后。\n涉及退款时先请人批准。',
    toolProfile: { tools: ['browser'], capabilityExclusions: { wechat: ['export'] } },
    eligibleTools: ['browser', 'web', 'memory', 'wechat', 'phone'],
    parameters: [{ name: 'hours', description: '接待时间', required: false }],
    runtimeProfile: { runtimes: ['local_byoa', 'hosted_byoa'], modelSource: ['platform'], imageVariant: 'browser' },
    skillProfile: {
      'skills/after-sales/SKILL.md': skill('登记售后', '问清订单号，请对方拍照。', '接待时间：{{hours}}'),
    },
  }),
]

export const SKILL_PACKS: Omit<SkillPack, 'createdAt'>[] = [
  {
    id: 'weekly-report',
    version: 1,
    name: '周报',
    description: '把一周的工作写成一页。',
    status: 'active',
    skillProfile: {
      'skills/weekly-report/SKILL.md': skill('写周报', '列出做完的事。', '列出卡住的事，写明等谁。'),
      'skills/weekly-report/outline.md': '## 本周\n\n## 卡住的\n\n## 下周\n',
    },
  },
  {
    id: 'meeting-notes',
    version: 1,
    name: '会议纪要',
    description: '记下决定与待办。',
    status: 'active',
    skillProfile: {
      'skills/meeting-notes/SKILL.md': skill('写纪要', '每个决定写一行。', '每项待办都有负责人和日期。'),
    },
  },
]
