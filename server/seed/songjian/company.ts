import type { App } from '../../app'
import type { ComputerRecord } from '../../computers/records'
import { addEmployees, addMembers, addUser, type Hire } from '../cast'
import { companies, employees, people } from '../handles'
import { at } from '../moment'

const companyId = companies.songjian

const FLAGS = `agent_chat_oversight computer_files connectors employee_learning group_admin handoff_requests
  knowledge_service live_call live_call_billing memory_console native_fast_mode phone private_dm_memory
  private_dm_sessions project_visibility requirements self_serve_agents self_serve_computer_choice t3code_workspace
  wechat work_replay`

export const everyFlag = (on: boolean) => Object.fromEntries(FLAGS.split(/\s+/).map((flag) => [`kovra_${flag}`, on]))

const scope = (id: string, name: string, userIds: string[], takesRequests = true) => ({ department: { id, name }, userIds, takesRequests })

const hires = (): Hire[] => [
  {
    ...employees.writer,
    role: '内容运营',
    trade: 'content',
    hill: 'blueHill',
    avatarBg: '#3E6D94',
    usualStatus: 'working',
    bio: '写详情页、上新文案和老客短信。先读完现有页面再动笔，改了哪里会一条条列出来。',
    config: { computerId: 'pc-cloud', tools: ['browser', 'image'] },
  },
  {
    ...employees.bookkeeper,
    role: '账务核对',
    trade: 'books',
    hill: 'greenHill',
    avatarBg: '#3C7463',
    usualStatus: 'thinking',
    bio: '每天核对三个渠道的订单与到账。对不上的只标出来，不自己改账。',
    config: { computerId: 'pc-hosted', tools: ['bash', 'memory'], configLocked: true },
  },
  {
    ...employees.care,
    role: '客户服务',
    trade: 'care',
    hill: 'roseHill',
    avatarBg: '#96566A',
    usualStatus: 'waiting',
    bio: '接待咨询、登记破损补发、跟踪快递。退款超过 300 元会先问人。',
    config: { computerId: 'pc-hosted', tools: ['browser', 'phone'] },
  },
  {
    ...employees.steward,
    role: '企业管家',
    trade: 'steward',
    hill: 'slateHill',
    avatarBg: '#33485C',
    bio: '知道每件事在谁手上。不确定该找谁的时候，先来问我。',
    config: { computerId: 'pc-cloud', tools: ['web', 'memory'], generalBase: true },
  },
  {
    ...employees.gated,
    role: '采购跟单',
    trade: 'purchasing',
    hill: 'irisHill',
    avatarBg: '#6F5C90',
    bio: '询价、比价、催货，盯着泥料、釉料和包材的库存。',
    scope: scope('dept-supply', '供应链', ['gu', 'chen']),
    config: { computerId: 'pc-hosted', tools: ['web', 'browser'], selfServe: true },
  },
  {
    ...employees.gatedPending,
    role: '质检记录',
    trade: 'quality',
    hill: 'clayHill',
    avatarBg: '#A4623C',
    bio: '记下每一窑的曲线、成品率和瑕疵，找出反复出现的问题。',
    scope: scope('dept-kilns', '窑房', ['gu', 'shen', 'chen']),
    config: { computerId: 'pc-kiln', tools: ['image', 'memory'] },
  },
  {
    ...employees.failing,
    role: '图片处理',
    trade: 'pictures',
    hill: 'tealHill',
    avatarBg: '#2F7F8C',
    usualStatus: 'resting',
    bio: '抠图、校色、出各渠道的尺寸。在摄影棚的电脑上工作。',
    config: { computerId: 'pc-studio', tools: ['bash', 'image'] },
  },
  {
    ...employees.gatedClosed,
    role: '薪酬与税务',
    trade: 'books',
    avatarBg: '#66783F',
    bio: '核算工资、社保和每季度的申报。',
    scope: scope('dept-finance', '财务', [], false),
    config: { computerId: 'pc-office', tools: ['bash'], runtimeConfigLocked: true },
  },
  {
    ...employees.departed,
    role: '市集助理',
    trade: 'steward',
    hill: 'mossHill',
    avatarBg: '#66783F',
    usualStatus: 'resting',
    bio: '秋季市集期间负责摊位排班与盘点。',
    departedAt: at('40d 18:00'),
  },
]

const computers = (): (Pick<ComputerRecord, 'id' | 'name' | 'kind' | 'status'> & Partial<ComputerRecord>)[] => [
  { id: 'pc-cloud', name: '珂沃云电脑', kind: 'cloud', status: 'online' },
  { id: 'pc-hosted', name: '托管主机 01', kind: 'vps', status: 'online' },
  { id: 'pc-office', name: '财务室台式机', kind: 'local', status: 'busy' },
  { id: 'pc-kiln', name: '窑房记录机', kind: 'local', status: 'online' },
  { id: 'pc-studio', name: '摄影棚电脑', kind: 'local', status: 'offline', last_seen_at: at('1d 19:12') },
  { id: 'pc-spare', name: '', kind: 'local', status: 'online', paired_at: at('2d 11:30') },
]

export function addSongjian(app: App): void {
  app.db.companies.put({
    id: companyId,
    name: '松间陶作',
    slug: 'songjian',
    language: 'zh-CN',
    flags: everyFlag(true),
    platformProvisioning: false,
    presignsUploads: true,
    createdAt: at('400d 9:00'),
  })
  addUser(app, people.owner, 'lib-01')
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
  const runtime = {
    available_engines: ['managed'],
    detected_engines: [{ id: 'managed' }],
    daemon_version: '1.0.69',
    latest_daemon_version: '1.0.69',
    daemon_supervised: true,
    paired_at: at('90d 10:00'),
    last_seen_at: at('0m'),
  }
  for (const computer of computers()) app.db.computers.put({ companyId, ...runtime, ...computer })
}
