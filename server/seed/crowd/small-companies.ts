import type { ContractEntitlement } from '@/core/api/company/entitlement'
import { beijingDate } from '@/core/rules/billing/beijing-days'
import { AVATAR_COLORS } from '@/core/rules/employees/hiring'
import type { App } from '../../app'
import { audit } from '../../company/audit'
import { addEmployees, addMembers, addUser, contract, type Hire, madeFrom, type Seat } from '../cast'
import { addComputers, type Machine } from '../computers'
import { blueprints, companies } from '../handles'
import { at } from '../moment'

/** What sets a company apart from a healthy one, which has a running contract and one computer that is online. */
interface Trouble {
  terms?: Partial<ContractEntitlement> | 'unsigned'
  computers?: Partial<Machine>[]
  blueprintVersion?: number
}

const endsIn = (days: number): Trouble => ({ terms: { periodEnd: beijingDate(days) } })
const offline = () => ({ offlineSince: at('5h') })

const table = (): [id: string, name: string, people: number, employees: number, trouble?: Trouble][] => [
  ['qinghe', '青禾米业', 3, 3],
  ['yunting', '云汀民宿', 3, 3],
  ['beizhi', '北织纺织', 2, 2],
  ['shiguang', '拾光照相馆', 2, 1],
  ['muyu', '木语家具', 3, 2],
  ['lanxi', '兰溪花圃', 2, 1],
  ['chenxing', '晨星教具', 2, 2],
  ['juelu', '蕨路书店', 2, 1],
  ['haiyan', '海盐食品', 2, 2],
  ['zhiyuan', '纸鸢文创', 1, 0, { terms: 'unsigned', computers: [] }],
  ['xiaoman', '小满烘焙', 2, 0, { terms: 'unsigned' }],
  ['tongxin', '同心五金', 2, 2, { terms: { status: 'suspended' } }],
  ['jiuxiang', '旧巷咖啡', 2, 1, { terms: { status: 'ended', periodEnd: beijingDate(-40) } }],
  ['baichuan', '百川物流', 3, 3, endsIn(-3)],
  ['luming', '鹿鸣琴行', 2, 2, endsIn(14)],
  ['shanhai', '山海户外', 2, 2, endsIn(15)],
  ['wanfeng', '晚风香氛', 2, 2, endsIn(30)],
  ['mingfan', '明帆船务', 2, 2, endsIn(45)],
  ['xinya', '新芽母婴', 0, 0, { terms: { pendingOwnerEmail: 'owner@xinya.example' }, computers: [] }],
  ['yuanshan', '远山茶业', 0, 0, { computers: [] }],
  [companies.lowOnCredits, '金穗粮油', 2, 1, { terms: { seatsPlatformModel: 1 } }],
  [companies.outOfCredits, '墨香印务', 2, 1, { terms: { seatsPlatformModel: 1 } }],
  ['hongqiao', '虹桥灯饰', 2, 3, { computers: [offline()] }],
  ['anhe', '安和药房', 2, 2, { computers: [{}, offline()] }],
  ['tiema', '铁马单车', 2, 2, { computers: [offline(), offline()] }],
  ['xingzhou', '行舟旅行', 2, 2, { computers: [{ daemonVersion: '1.0.52' }] }],
  ['lanting', '兰亭纸坊', 2, 2, { computers: [{ staffStoppedSince: at('3h') }] }],
  ['huaxi', '花溪布艺', 2, 3, { blueprintVersion: 2 }],
  ['manyuan', '满园果业', 2, 2, { terms: { seatsTotal: 2, seatsPlatformModel: 2, humanSeats: 2 } }],
  ['yiye', '一叶设计', 1, 1, { computers: [{ kind: 'vps' }] }],
]

const SURNAMES = [...'王李张刘杨黄赵吴徐孙马朱胡郭高']
const GIVEN_NAMES = ['一鸣', '思远', '雨桐', '子涵', '若溪', '嘉树', '安然']
const TIERS = ['free', 'pro', 'max'] as const

const JOBS = [
  { name: '小算', role: '账务核对', trade: 'books', bio: '核对订单与到账，只标差异，不改账。' },
  { name: '小应', role: '客户服务', trade: 'care', bio: '接待咨询，登记售后。' },
  { name: '小笔', role: '内容运营', trade: 'content', bio: '写商品页和活动文案。' },
] as const

const nth = <Item>(items: readonly Item[], index: number) => items[index % items.length] as Item
const times = <Item>(count: number, make: (index: number) => Item) =>
  Array.from({ length: count }, (_, index) => make(index))

function addPerson(app: App, companyId: string, index: number): Seat {
  const number = app.db.users.all().length
  const id = `${companyId}-${index + 1}`
  const person = {
    id,
    name: nth(SURNAMES, number) + nth(GIVEN_NAMES, number),
    email: `${index ? `staff${index}` : 'owner'}@${companyId}.example`,
  }
  addUser(app, person, nth(AVATAR_COLORS, number), {
    tier: nth(TIERS, number),
    createdAt: at(`${220 - number}d 9:00`),
    lastLoginAt: at(`${number}h`),
  })
  return index ? [person, 'member', '同事', '120d 9:00'] : [person, 'owner', '负责人', '130d 9:00']
}

function addOddAccounts(app: App): void {
  const { users } = app.db
  const guest = (id: string, name: string) => ({ id, name, email: `${id}@guest.example` })
  addUser(app, guest('paused', '钱多多'), '#A4623C', {
    standing: 'suspended',
    suspension: { at: at('3d 15:00'), by: 'ops', reason: null },
  })
  addUser(app, guest('gone', '冯远'), '#66783F', { standing: 'deleted', email: '', deletedAt: at('12d 10:00') })
  // One owns nothing, one a company with a successor, and one a company without.
  for (const id of ['yunting-2', 'shiguang-1', 'yiye-1']) {
    const request = audit(app, {
      kind: 'account_deletion_requested',
      companyId: null,
      actorId: id,
      objectId: id,
      at: at('2d 16:00'),
    })
    users.update({ id }, { deletionRequestId: request.id })
  }
}

/** Small companies for the operators' lists: some healthy, and one for each thing that needs attention. */
export function addSmallCompanies(app: App): void {
  for (const [
    row,
    [id, name, people, employees, { terms, computers = [{}], blueprintVersion = 3 } = {}],
  ] of table().entries()) {
    app.db.companies.put({
      id,
      name,
      slug: id,
      language: 'zh-CN',
      flagOverrides: {},
      entitlement: terms === 'unsigned' ? null : contract(5, 3, { contractRef: `KV-${1100 + row}`, ...terms }),
      policies: {},
      platformProvisioning: true,
      presignsUploads: true,
      createdAt: at(`${160 - row}d 9:00`),
    })
    addMembers(
      app,
      id,
      times(people, (index) => addPerson(app, id, index)),
    )
    addComputers(
      app,
      id,
      computers.map((more, index) => ({ id: `pc-${id}-${index + 1}`, name: `${name} ${index + 1} 号机`, ...more })),
    )
    const hire = (index: number): Hire => ({
      ...nth(JOBS, index),
      id: `agent-${id}-${index + 1}`,
      avatarBg: nth(AVATAR_COLORS, row + index),
      managedBy: 'platform',
      blueprint: [
        madeFrom(blueprints.bookkeeper, blueprintVersion),
        madeFrom(blueprints.care, 1),
        madeFrom(blueprints.general, 1),
      ][index],
      config: { computerId: `pc-${id}-1`, configLocked: true },
    })
    addEmployees(app, id, times(employees, hire))
  }
  addOddAccounts(app)
}
