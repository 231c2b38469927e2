import type { App } from '../../app'
import { addEmployees, addMembers, addUser, contract, everyFlagOn, type Hire } from '../cast'
import { addComputers } from '../computers'
import { companies, people } from '../handles'
import { at } from '../moment'
import { addWork, type Card } from '../work'

const companyId = companies.lab

const tester = (id: string, name: string, bio: string, config: Hire['config']): Hire => ({
  id: `lab-${id}`,
  name,
  role: '测试员工',
  trade: 'quality',
  avatarBg: '#33485C',
  bio,
  config,
})

const GLAZES = ['天青', '月白', '松烟', '柿红', '铁锈', '梅子青']
const STATUSES = ['completed', 'ready', 'completed', 'blocked', 'queued'] as const

const cards = () =>
  Array.from(
    { length: 300 },
    (_, index): Card => [
      `card-lab-${index + 1}`,
      `${GLAZES[index % GLAZES.length]}釉 ${index + 1} 号试片`,
      index % 3 ? people.labOwner.id : people.labMember.id,
      STATUSES[index % STATUSES.length] ?? 'ready',
      `${index + 1}h`,
    ],
  )

/** The long lists, and the odd states that would spoil the first company. */
export function addLab(app: App): void {
  app.db.companies.put({
    id: companyId,
    name: '釉料实验室',
    slug: companyId,
    language: 'zh-CN',
    flagOverrides: { ...everyFlagOn, kovra_desktop_relay: false, kovra_glaze_preview: true },
    entitlement: contract(8, 6),
    policies: {},
    platformProvisioning: false,
    presignsUploads: true,
    createdAt: at('130d 9:00'),
  })
  addUser(app, people.labOwner, '#3F7568')
  addUser(app, people.labMember, '#96566A')
  addMembers(app, companyId, [
    [people.labOwner, 'owner', '主任', '130d 9:00'],
    [people.labMember, 'member', '实验员', '90d 9:00'],
  ])
  addComputers(app, companyId, [
    { id: 'pc-lab-bench', name: '实验台', daemonVersion: '1.1.0' },
    { id: 'pc-lab-asleep', name: '值班机', status: 'standby', supervised: false },
    { id: 'pc-lab-cloud', name: '珂沃云电脑', kind: 'cloud', offlineSince: at('2h') },
    { id: 'pc-lab-revoked', name: '报废的旧机', offlineSince: at('20d 9:00'), revokedAt: at('19d 9:00') },
  ])
  addEmployees(app, companyId, [
    tester('bench', '试片', '它的电脑装着比发布版更新的运行环境。', { computerId: 'pc-lab-bench' }),
    tester('asleep', '夜班', '它的电脑在休眠。', { computerId: 'pc-lab-asleep' }),
    tester('cloud', '云端', '它的云电脑离线。', { computerId: 'pc-lab-cloud', engine: 'managed' }),
    tester('stranded', '搁浅', '它的电脑已被吊销。', { computerId: 'pc-lab-revoked' }),
    tester('unplaced', '待岗', '没有电脑，没有模板，也不知道谁为模型付费。', { engine: null, providerProfile: null }),
  ])
  addWork(app, companyId, people.labOwner.id, {
    projects: [['p-lab', '釉色试验', '#3F7568', '三百块试片']],
    boards: [{ id: 'board-lab', title: '试片', description: '每块试片一张卡', projectId: 'p-lab', cards: cards() }],
    documents: [],
  })
}
