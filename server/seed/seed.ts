import { beijingDate } from '@/core/rules/billing/beijing-days'
import { mailLoginLink } from '../account/challenges'
import type { App } from '../app'
import { addMembers, addUser, contract } from './cast'
import { addChats } from './chat'
import { addLab } from './crowd/lab'
import { addSmallCompanies } from './crowd/small-companies'
import { companies, conversations, people } from './handles'
import { addHarbor, addHarborComputers } from './harbor'
import { addInvitations } from './invitations'
import type { Examples } from './layers'
import { at } from './moment'
import { addSongjian } from './songjian/company'
import { directChats } from './songjian/direct-chats'
import { feeds } from './songjian/feeds'
import { groups } from './songjian/groups'
import { launchChat } from './songjian/launch'
import { privateThreads } from './songjian/private-threads'
import { addRequests } from './songjian/requests'
import { songjianWork } from './songjian/work'
import { addWork } from './work'

/** A company in which nothing has been set up, and nothing more can be. */
function addBanshan(app: App): void {
  const id = companies.banshan
  app.db.companies.put({
    id,
    name: '半山茶室',
    slug: 'banshan',
    language: 'zh-CN',
    flagOverrides: {},
    policies: {},
    platformProvisioning: true,
    presignsUploads: true,
    updateAvailable: true,
    entitlement: contract(0, 0, { humanSeats: 2, periodStart: beijingDate(-7) }),
    createdAt: at('8d 9:00'),
  })
  addUser(app, people.thirdOwner, 'lib-27')
  addMembers(app, id, [
    [people.thirdOwner, 'owner', '店主', '8d 9:00'],
    [people.owner, 'admin', '合伙人', '7d 9:00'],
  ])
  addChats(app, id, [{ id: conversations.thirdGroup, title: '开业筹备', members: ['ye', 'lin'], lines: [] }])
}

function addGuests(app: App): void {
  addUser(app, people.withoutCompany, 'lib-09')
  addUser(app, people.operator, '#33485C', { operator: true })
  addUser(app, people.suspended, '#A4623C', {
    standing: 'suspended',
    suspension: { at: at('9d 11:00'), by: people.operator.id, reason: '批量发送邀请邮件' },
  })
  addUser(app, people.waitlisted, '#96566A', { standing: 'waitlisted' })
  // The second link ends the first, which shows what a spent one does.
  mailLoginLink(app, people.designer.email)
  mailLoginLink(app, people.designer.email)
}

function addBase(app: App): void {
  addSongjian(app)
  addWork(app, companies.songjian, people.owner.id, songjianWork())
  addChats(app, companies.songjian, [launchChat(), ...directChats(), ...groups(), ...feeds(), ...privateThreads()])
  addRequests(app)
  addHarbor(app)
  addBanshan(app)
  addGuests(app)
  addInvitations(app)
}

function addCrowd(app: App): void {
  addSmallCompanies(app)
  addLab(app)
}

/** The example companies themselves, on which each feature's examples build. Times are counted back from now. */
export const exampleCompanies: Examples = { base: addBase, harbor: addHarborComputers, crowd: addCrowd }
