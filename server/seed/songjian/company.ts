import type { App } from '../../app'
import { addEmployees, addMembers, addUser, contract, everyFlagOn, type Hire, madeFrom } from '../cast'
import { addComputers } from '../computers'
import { blueprints, companies, computers, departments, employees, people } from '../handles'
import { at } from '../moment'
import { songjianComputers } from './computers'
import { addOrganisation } from './organisation'

const companyId = companies.songjian

const hires = (): Hire[] => [
  {
    ...employees.writer,
    role: '内容运营',
    trade: 'content',
    hill: 'blueHill',
    avatarBg: '#3E6D94',
    usualStatus: 'working',
    bio: '写详情页、上新文案和老客短信。先读完现有页面再动笔，改了哪里会一条条列出来。',
    departmentId: departments.shop,
    positionCode: 'content',
    trainerIds: ['chen', 'lu'],
    config: { computerId: computers.desk, tools: ['browser', 'image'] },
  },
  {
    ...employees.bookkeeper,
    role: '账务核对',
    trade: 'books',
    hill: 'greenHill',
    avatarBg: '#3C7463',
    usualStatus: 'thinking',
    bio: '每天核对三个渠道的订单与到账。对不上的只标出来，不自己改账。',
    departmentId: departments.shop,
    positionCode: 'books',
    managedBy: 'platform',
    blueprint: madeFrom(blueprints.bookkeeper, 2),
    config: { computerId: computers.hosted, tools: ['bash', 'memory'], configLocked: true },
  },
  {
    ...employees.care,
    role: '客户服务',
    trade: 'care',
    hill: 'roseHill',
    avatarBg: '#96566A',
    usualStatus: 'waiting',
    bio: '接待咨询、登记破损补发、跟踪快递。退款超过 300 元会先问人。',
    departmentId: departments.shop,
    positionCode: 'care',
    managedBy: 'platform',
    blueprint: madeFrom(blueprints.care, 1),
    config: { computerId: computers.dedicated, tools: ['browser', 'phone'] },
  },
  {
    ...employees.steward,
    role: '企业管家',
    trade: 'steward',
    hill: 'slateHill',
    avatarBg: '#33485C',
    bio: '知道每件事在谁手上。不确定该找谁的时候，先来问我。',
    departmentId: departments.shop,
    managedBy: 'platform',
    blueprint: madeFrom(blueprints.steward, 1),
    config: { computerId: computers.cloud, engine: 'managed', tools: ['web', 'memory'] },
  },
  {
    ...employees.gated,
    role: '采购跟单',
    trade: 'purchasing',
    hill: 'irisHill',
    avatarBg: '#6F5C90',
    bio: '询价、比价、催货，盯着泥料、釉料和包材的库存。',
    departmentId: departments.supply,
    config: { computerId: computers.hosted, tools: ['web', 'browser'] },
  },
  {
    ...employees.gatedPending,
    role: '质检记录',
    trade: 'quality',
    hill: 'clayHill',
    avatarBg: '#A4623C',
    bio: '记下每一窑的曲线、成品率和瑕疵，找出反复出现的问题。',
    departmentId: departments.kilns,
    blueprint: madeFrom(blueprints.general, 1),
    config: { computerId: computers.kiln, tools: ['image', 'memory'], selfServe: true, generalBase: true },
  },
  {
    ...employees.failing,
    role: '图片处理',
    trade: 'pictures',
    hill: 'tealHill',
    avatarBg: '#2F7F8C',
    usualStatus: 'resting',
    bio: '抠图、校色、出各渠道的尺寸。在摄影棚的电脑上工作。',
    departmentId: departments.shop,
    config: { computerId: computers.offline, tools: ['bash', 'image'] },
  },
  {
    ...employees.gatedClosed,
    role: '薪酬与税务',
    trade: 'books',
    avatarBg: '#66783F',
    bio: '核算工资、社保和每季度的申报。',
    departmentId: departments.finance,
    takesRequests: false,
    positionCode: 'books',
    config: { computerId: computers.busy, engine: 'claude', providerProfile: 'finance', tools: ['bash'], runtimeConfigLocked: true },
  },
  {
    ...employees.departed,
    role: '市集助理',
    trade: 'steward',
    hill: 'mossHill',
    avatarBg: '#66783F',
    usualStatus: 'resting',
    bio: '秋季市集期间负责摊位排班与盘点。',
    departmentId: departments.shop,
    departedAt: at('40d 18:00'),
  },
]

export function addSongjian(app: App): void {
  app.db.companies.put({
    id: companyId,
    name: '松间陶作',
    slug: 'songjian',
    language: 'zh-CN',
    flagOverrides: everyFlagOn,
    entitlement: contract(10, 8, { contractRef: 'SJ-0087' }),
    policies: { engines: ['claude', 'codex'], emailCode: 'songjian', workProcess: { granted: true, updatedAt: at('30d 10:00') } },
    platformProvisioning: false,
    presignsUploads: true,
    createdAt: at('400d 9:00'),
  })
  addUser(app, people.owner, 'lib-01', { tier: 'max' })
  addUser(app, people.admin, 'lib-17')
  addUser(app, people.member, 'lib-03')
  addUser(app, people.kilnMaster, 'lib-19')
  addUser(app, people.designer, '#3F7568')
  addUser(app, people.photographer, '#6F5C90')
  addUser(app, people.departed, 'lib-12')
  addMembers(app, companyId, [
    [people.owner, 'owner', '主理人', '400d 9:00'],
    [people.admin, 'admin', '网店与系统', '380d 10:00'],
    [people.member, 'member', '仓储与售后', '260d 9:30', 'resting'],
    [people.kilnMaster, 'member', '窑房师傅', '390d 8:00'],
    [people.designer, 'member', '产品设计', '200d 14:00'],
    [people.photographer, 'member', '摄影', '120d 11:00'],
    [people.departed, 'member', '门店', '300d 9:00', 'resting', '20d 18:00'],
  ])
  addEmployees(app, companyId, hires())
  addComputers(app, companyId, songjianComputers())
  addOrganisation(app)
}
