/** What journeys and tests may rely on in the example companies. */
import { STEWARD_BLUEPRINT_ID } from '@/core/rules/company/seats'

export const companies = {
  /** Chinese, self-provisioned, every flag on, uploads by signed address. */
  songjian: 'songjian',
  /** English, provisioned by the platform, credits low, uploads as base64; not fully set up without its layer. */
  harbor: 'harbor',
  /** Provisioned by the platform, flags off, credits and seats used up, no employees, one conversation. */
  banshan: 'banshan',
  /** Long lists and odd states. Like the two below, it is only in the crowd layer. */
  lab: 'lab',
  lowOnCredits: 'jinsui',
  outOfCredits: 'moxiang',
  /** Also in the crowd layer: the operators' own, with the test project "p-regression". */
  internal: 'internal',
} as const

const person = <Id extends string>(id: Id, name: string, email: string) => ({ id, name, email })

export const people = {
  /** Owns the first company, and belongs to all three. */
  owner: person('lin', '林晓', 'lin@songjian.example'),
  admin: person('zhou', '周然', 'zhou@songjian.example'),
  /** Three employees are outside her scope. */
  member: person('he', '何小满', 'he@songjian.example'),
  kilnMaster: person('gu', '顾长青', 'gu@songjian.example'),
  designer: person('chen', '陈嘉禾', 'chen@songjian.example'),
  photographer: person('shen', '沈默', 'shen@songjian.example'),
  departed: person('lu', '陆青', 'lu@songjian.example'),
  englishOwner: person('maya', 'Maya Okafor', 'maya@harborlane.example'),
  englishAdmin: person('tom', 'Tom Lindqvist', 'tom@harborlane.example'),
  englishMember: person('priya', 'Priya Nair', 'priya@harborlane.example'),
  /** Is told that an update is available. */
  thirdOwner: person('ye', '叶知秋', 'ye@banshan.example'),
  /** These two are only in the crowd layer. */
  labOwner: person('tang', '唐砚秋', 'tang@lab.example'),
  labMember: person('bai', '白露', 'bai@lab.example'),
  /** A second operator, in the crowd layer, who owns the internal company. */
  tester: person('qa', '许文', 'qa@kovra.example'),
  withoutCompany: person('noor', 'Noor Haddad', 'noor@guest.example'),
  operator: person('ops', 'Platform Operator', 'operator@kovra.example'),
  suspended: person('sam', 'Sam Ortiz', 'suspended@guest.example'),
  waitlisted: person('wen', 'Wen Yi', 'waitlist@guest.example'),
}

const employee = <Id extends string>(id: Id, name: string) => ({ id, name })

export const employees = {
  /** Available, and answers in plain markdown. */
  steward: employee('guan', '松间管家'),
  writer: employee('yan', '阿砚'),
  /** Uses a tool for every answer. */
  bookkeeper: employee('qing', '青简'),
  care: employee('mei', '小荷'),
  /** Its computer is offline, so every answer fails. */
  failing: employee('zhu', '竹里'),
  /** The member may ask for access. */
  gated: employee('shi', '石青'),
  /** The member has asked for access. */
  gatedPending: employee('you', '阿釉'),
  /** The member may not ask for access. */
  gatedClosed: employee('ledger', 'Ledger'),
  departed: employee('mo', '墨池'),
  english: employee('juniper', 'Juniper'),
  englishBookkeeper: employee('tally', 'Tally'),
}

/** Of the first company, like the computers below. */
export const departments = {
  /** The admin heads it. The member and the employees whom everyone may use belong to it. */
  shop: 'dept-shop',
  making: 'dept-making',
  /** Below `making`; the kiln master heads it. */
  kilns: 'dept-kilns',
  /** Below `kilns`, without a head of its own. */
  glazes: 'dept-glazes',
  /** Nobody heads it. */
  supply: 'dept-supply',
  finance: 'dept-finance',
  archived: 'dept-market',
}

export const computers = {
  /** The writer's, with three engines. The designer may control its desktop, and the member may view it. */
  desk: 'pc-desk',
  cloud: 'pc-cloud',
  hosted: 'pc-hosted',
  /** Has only an engine on the company's own account. */
  busy: 'pc-office',
  /** That of the self-serve employee, `gatedPending`. */
  kiln: 'pc-kiln',
  /** Its runtime is out of date. */
  offline: 'pc-studio',
  /** Unnamed and empty. */
  spare: 'pc-spare',
  /** A Mac that is kept for the `care` employee. */
  dedicated: 'pc-mac',
  vmHost: 'pc-host',
  sharedBase: 'pc-base',
  vmGuest: 'pc-vm',
}

export const vms = {
  /** `computers.vmGuest`. Its employee has left, and its administrator's account is ready. */
  mac: 'vm-mac',
}

/** The templates that employees and positions name. */
export const blueprints = {
  steward: STEWARD_BLUEPRINT_ID,
  general: 'bp-kovra-general',
  bookkeeper: 'bp-bookkeeper',
  englishBookkeeper: 'bp-bookkeeper-en',
  care: 'bp-care',
  /** Derived from `bookkeeper`, and granted to the first company. */
  derived: 'bp-bookkeeper-songjian',
}

/** Of the first company and seen by its owner, unless the name says otherwise. */
export const conversations = {
  /** Pinned, in a project, over 220 messages with every kind of content. */
  launch: 'c-launch',
  /** Owner, admin, member and two employees; short, and read by all. */
  care: 'c-care',
  weekly: 'c-weekly',
  /** Twelve members; holds the notices and the cards of other features. */
  everyone: 'c-everyone',
  /** 600 messages, 150 of them unread, muted for ever. */
  orders: 'c-orders',
  /** Pulled together by an employee; one message is unread, and 120 for the admin. */
  presale: 'c-presale',
  /** Muted until tomorrow. */
  kilns: 'c-kilns',
  /** Its mute has run out, and it has no owner. */
  lunch: 'c-lunch',
  /** Owner and admin, no messages. */
  empty: 'c-autumn',
  archived: 'c-market',
  archivedBySystem: 'c-old-shop',
  ofArchivedProject: 'c-new-year',
  email: 'c-box-mail',
  /** A file of each kind that has a preview, and some that have none. */
  files: 'c-files',
  withSteward: 'c-lin-guan',
  withWriter: 'c-lin-yan',
  withBookkeeper: 'c-lin-qing',
  /** Only in the history layer: two interviews, the second carrying the first on, and three files. */
  withInterviewer: 'c-lin-mei',
  withFailing: 'c-lin-zhu',
  withAdmin: 'c-lin-zhou',
  withMember: 'c-lin-he',
  /** Three unread. */
  withKilnMaster: 'c-lin-gu',
  memberWithGated: 'c-he-shi',
  memberWithGatedPending: 'c-he-you',
  memberWithGatedClosed: 'c-he-ledger',
  privatePair: 'w-pair',
  privateThree: 'w-three',
  privateFive: 'w-five',
  englishGroup: 'c-spring-menu',
  englishWithEmployee: 'c-maya-juniper',
  thirdGroup: 'c-banshan',
}

/** Of the first company, and pending. */
export const approvals = {
  /** The member's request for `employees.gatedPending`; the kiln master may decide it too. */
  access: 'approval-access',
  /** Asked by an employee, for owners and admins only. */
  purchase: 'approval-clay',
}

/** Of the first company, unless the name says otherwise. */
export const connections = {
  /** Has its shared credential, and takes a password or a token. */
  shared: 'conn-post',
  /** The bookkeeper has an account on it, and `employees.gated` has none yet. */
  perEmployee: 'conn-stock',
  /** Takes a private key, which can be tested only after it is saved. */
  onComputer: 'conn-kiln',
  /** Only in the harbor layer, where its owner has been asked for the shared credential. */
  english: 'conn-orders',
}

export const handoffs = {
  /** The admin asks the owner for the missing account on `connections.perEmployee`. */
  open: 'handoff-stock',
}

/** Of the first company. */
export const budgets = {
  /** The whole company's. */
  ok: 'budget-company',
  /** Of the department that the kiln master heads. */
  near: 'budget-kilns',
  /** Of the project of `conversations.kilns`, where every run fails until its waiting approval is granted. */
  exceeded: 'budget-kiln-project',
}

/** Of the first company. Every example card "card-x" has the work item "wi-x". */
export const workItems = {
  /** With a held run of the writer. */
  running: 'wi-shipping-note',
  /** Has no card, and waits for more credits in `budgets.exceeded`. */
  waitingForBudget: 'wi-probe-quotes',
}

/** Of the first company. */
export const calls = {
  /** In `conversations.withWriter`, with a summary. */
  past: 'call-tone',
  /** The photographer's, which keeps the bookkeeper busy. */
  open: 'call-open',
}

/** Of the first company and its owner, unless the name says otherwise. */
export const requirements = {
  /** Version 1 was delivered, then version 3, which changed, added and removed items and withholds two. */
  redelivered: 'req-reconcile',
  delivered: 'req-orders',
  /** Has an item with two other statements, unconfirmed items, and a recording whose speakers have no names yet. */
  disputed: 'req-returns',
  empty: 'req-purchase',
  /** The admin's: confirmed, and not delivered. The member takes part in none but `delivered`. */
  ofAdmin: 'req-kiln',
  /** Only in the harbor layer; delivered. */
  english: 'req-wholesale',
}

export const voices = {
  /** The writer's. */
  warm: 'voice-qinghe',
  withoutSample: 'voice-yuanshan',
  /** `employees.gated` still has it. */
  disabled: 'voice-wanqing',
}

/** Their invitations are in the outbox after the first start; `link` is also mailed to the owner. */
export const invitees = {
  link: people.owner.email,
  pending: 'su@guest.example',
  pendingAdmin: 'fang@guest.example',
  revoked: 'revoked@guest.example',
  expired: 'expired@guest.example',
  consumed: people.departed.email,
}

/** Of the first company. */
export const documents = {
  /** No knowledge; everyone may edit it. */
  plain: 'doc_minutes',
  empty: 'doc_autumn',
  inReview: 'doc_breakage',
  /** Published as it stands; the member may only read it. */
  published: 'doc_tone',
  /** Changed since its second version. Has every kind of node, and a picture whose address must be renewed. */
  edited: 'doc_glazes',
  /** The designer and the kilns may edit it. */
  listed: 'doc_kilnrules',
  ofArchivedProject: 'doc_newyear',
  /** The writer adds a sentence soon after it is first opened. */
  awaitingEmployee: 'doc_presale',
}

/** Of the first company. */
export const knowledge = {
  inReview: 'kn-breakage',
  /** In review, and keeps almost nothing of the published version. */
  rewrite: 'kn-shipping',
  /** Approved, but the knowledge service never takes it. */
  unpublishable: 'kn-invoices',
  revertible: 'kn-glazes',
  withoutDocument: 'kn-crackle',
  /** The member is outside its scope. */
  ofDepartment: 'kn-slip',
  /** Both wait for the owner. */
  consent: 'consent-tone',
  revisingConsent: 'consent-crackle',
  /** Holds the cards of `rewrite`, `unpublishable` and `revisingConsent`. */
  chat: 'c-knowledge',
}
