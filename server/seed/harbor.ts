import type { App } from '../app'
import { found } from '../http/refusal'
import { addEmployees, addMembers, addUser, contract, everyFlagOn, madeFrom } from './cast'
import { addChats, type Chat, direct, joined, poll, tool } from './chat'
import { addComputers } from './computers'
import { blueprints, companies, employees, conversations as ids, people } from './handles'
import { at } from './moment'
import { addWork, type Work } from './work'

const companyId = companies.harbor

const chats = (): Chat[] => [
  {
    id: ids.englishGroup,
    title: 'Spring menu',
    topic: 'Three new coffees, on the bar in two weeks',
    projectId: 'p-menu',
    members: ['maya', 'tom', 'priya', 'juniper', 'lin'],
    marks: { maya: { pinned: true } },
    lines: [
      joined('3d 9:00', 'juniper', 'maya'),
      [
        '3d 9:05',
        'maya',
        '@all three coffees this spring: the Huila, the Guji and a lighter house blend. Everything is on board-menu.',
        { likes: { '☕': ['tom', 'priya'] } },
      ],
      [
        '2d 14:10',
        'lin',
        'The tasting set for your bar is out of the kiln. Twelve of each ship on Monday.',
        { files: ['cups'], likes: { '😍': ['maya', 'priya'] } },
      ],
      ['1d 11:20', 'priya', '', poll('Which one goes on the batch brewer?', 'single', { Huila: ['priya', 'tom'], Guji: ['lin'], 'House blend': [] })],
      [
        '41m',
        'tom',
        'Cupped this morning’s roasts. Dropping the Guji three degrees earlier did it: the blueberry is back.',
        { id: 'm-guji', files: ['roastLog'] },
      ],
      ['22m', 'maya', 'Lovely. @juniper can you check that the shop pages still match what we taste?', { quotedMessageId: 'm-guji' }],
      ['21m', 'juniper', '', tool('read_pages', 'spring coffees', '3 pages read, 1 differs from the cupping notes', 'done')],
      [
        '19m',
        'juniper',
        'Two are fine. The Guji page still describes the darker roast, so I’d change it:\n\n| | Now | Proposed |\n|---|---|---|\n| Notes | cocoa, dried fig | **blueberry, black tea** |\n| Best as | espresso | filter |\n\nThe wording follows doc_voice.',
        { likes: { '👍': ['tom'] } },
      ],
      ['6m', 'priya', 'That is exactly what customers said at the bar. I’ll redo the chalkboard today.'],
    ],
  },
  {
    id: 'c-wholesale',
    title: 'Wholesale',
    members: ['tom', 'maya', 'priya', 'tally'],
    lines: [
      ['1d 9:15', 'priya', 'Pier Café wants 40 kg instead of 25 from next week.'],
      ['1d 9:24', 'tom', 'We can, if the blend moves to Tuesdays. I’d need more Huila by the end of the month.', { files: ['coffeeOffer'] }],
      ['95m', 'tally', 'At 40 kg they reach the second price tier. I’ve drafted the new terms and sent nothing yet.'],
    ],
  },
  direct(
    ids.englishWithEmployee,
    ['maya', 'juniper'],
    [
      ['1d 16:02', 'maya', 'Keep the newsletter under 200 words this time, please.'],
      ['1d 16:03', 'juniper', 'It’s at 174 now. Ask me any time for a table, some code, a diagram, the files or a poll.'],
    ],
  ),
  direct(
    'c-maya-tally',
    ['maya', 'tally'],
    [['50m', 'tally', 'Alder Books is six days late with 386.50. They have always paid before. Shall I send a friendly reminder?']],
    { maya: { unread: 1 } },
  ),
  direct(
    'c-maya-tom',
    ['maya', 'tom'],
    [
      ['1d 13:40', 'maya', 'Is the roaster’s service still on for Friday?'],
      ['1d 13:52', 'tom', 'Yes, eight to noon. I’ll roast ahead on Thursday.'],
    ],
  ),
]

const work = (): Work => ({
  projects: [['p-menu', 'Spring menu', '#A4623C', 'Three new coffees for the bar and the shop']],
  boards: [
    {
      id: 'board-menu',
      title: 'Menu',
      description: 'From sample to shelf',
      projectId: 'p-menu',
      cards: [
        ['card-guji-page', 'Rewrite the Guji page for the lighter roast', 'juniper', 'running', '19m'],
        ['card-huila-offer', 'Decide on the Huila offer', 'maya', 'ready', '2h'],
        [
          'card-labels',
          'Print labels for the new bags',
          'priya',
          'waiting_input',
          '3h',
          'The printer needs the tasting notes by Wednesday. Are Friday’s final?',
          'juniper',
        ],
        ['card-profiles', 'Settle the roast profiles', 'tom', 'completed', '41m'],
      ],
    },
  ],
  documents: [
    ['doc_voice', 'How we describe coffee', 'juniper', 'p-menu', '20d 10:00', '1d 16:00'],
    ['doc_terms', 'Wholesale terms for Pier Café', 'tally', null, '96m'],
  ],
})

export function addHarbor(app: App): void {
  const plan = {
    platformProvisioning: true,
    entitlement: contract(4, 3, { contractRef: 'HL-0412', humanSeats: 10 }),
  }
  app.db.companies.put({
    id: companyId,
    name: 'Harbor Lane Coffee',
    slug: 'harbor-lane',
    language: 'en',
    flagOverrides: everyFlagOn,
    policies: {},
    presignsUploads: false,
    createdAt: at('130d 9:00'),
    ...plan,
  })
  addUser(app, people.englishOwner, 'lib-20', { tier: 'pro' })
  addUser(app, people.englishAdmin, 'lib-38')
  addUser(app, people.englishMember, 'lib-23')
  addMembers(app, companyId, [
    [people.englishOwner, 'owner', 'Founder', '130d 9:00'],
    [people.englishAdmin, 'admin', 'Head roaster', '58d 9:00'],
    [people.englishMember, 'member', 'Bar and shop', '41d 9:00'],
    [people.owner, 'member', 'Ceramics partner', '12d 9:00'],
  ])
  addEmployees(app, companyId, [
    {
      ...employees.english,
      role: 'Copy and shop',
      trade: 'content',
      hill: 'brickHill',
      avatarBg: '#B14E3E',
      bio: 'Writes the shop pages, labels and newsletter. Taste first, origin second.',
      blueprint: madeFrom(blueprints.general, 1),
      config: { tools: ['browser', 'image'], selfServe: true, generalBase: true },
    },
    {
      ...employees.englishBookkeeper,
      role: 'Bookkeeping',
      trade: 'books',
      hill: 'mossHill',
      avatarBg: '#66783F',
      usualStatus: 'working',
      bio: 'Matches payments to invoices, and asks before chasing anyone.',
      managedBy: 'platform',
      blueprint: madeFrom(blueprints.englishBookkeeper, 1),
      config: { tools: ['bash', 'memory'], configLocked: true },
    },
  ])
  addWork(app, companyId, 'maya', work())
  addChats(app, companyId, chats())
}

export function addHarborComputers(app: App): void {
  addComputers(app, companyId, [
    { id: 'pc-harbor-hosted', name: 'Hosted computer', kind: 'vps' },
    { id: 'pc-harbor-office', name: 'Back office', os: 'darwin' },
    { id: 'pc-harbor-roastery', name: 'Roastery PC' },
  ])
  for (const [id, computerId] of Object.entries({ juniper: 'pc-harbor-office', tally: 'pc-harbor-hosted' })) {
    const employee = found(app.db.employees.get(id), id)
    app.db.employees.update(employee, { config: { ...employee.config, computerId } })
  }
}
