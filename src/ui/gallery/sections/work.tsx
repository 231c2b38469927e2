import type { ActivityItem } from '@/core/api/company/activity'
import type { ColleagueSummary } from '@/core/api/company/dashboard'
import type { WorkRow } from '@/core/api/work/work-items'
import { ActivityFeed } from '../../activity-feed'
import { ColleagueCard } from '../../colleague-card'
import { DocumentList } from '../../document-list'
import { WorkTable } from '../../work-table'
import { CHEN, EMPLOYEES, LIN, YAN } from '../cast'
import { Specimen, useSample } from '../section'

const STATUSES = ['working', 'avail'] as const

const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString()

export function Section() {
  const sample = useSample()
  const title = sample('Photograph the celadon gaiwan', '拍摄青釉盖碗')
  const empty = sample('Nothing yet', '还没有内容')
  const project = { name: sample('Spring collection', '春季新品'), color: 'var(--kv-green)' }
  const card = { boardId: 'board', boardTitle: sample('Launch', '上新'), title, project, workItemStatus: null }

  const rows: WorkRow[] = [
    { ...card, cardId: 'doing', status: 'doing', assignee: YAN, updatedAt: hoursAgo(0.2) },
    { ...card, cardId: 'blocked', status: 'doing', workItemStatus: 'blocked', assignee: LIN, updatedAt: hoursAgo(30) },
    { ...card, cardId: 'bare', status: 'todo', project: null, assignee: null, updatedAt: hoursAgo(300) },
  ]
  const deeds: ActivityItem[] = [
    { id: 'made', kind: 'document_created', at: hoursAgo(1), actor: YAN, document: { id: 'doc_a', title } },
    {
      id: 'said',
      kind: 'card_comment',
      at: hoursAgo(5),
      actor: CHEN,
      excerpt: sample('**Lovely** light', '光线**很好**'),
    },
    { id: 'nobody', kind: 'document_updated', at: hoursAgo(50), document: { id: 'doc_a', title } },
  ]
  const docs = [
    { id: 'doc_a', title, project, updatedAt: hoursAgo(2) },
    { id: 'doc_b', title: '', updatedAt: hoursAgo(80) },
  ]
  const colleagues = EMPLOYEES.slice(0, 3).map(
    (person, place): ColleagueSummary => ({
      person: { ...person, role: sample('Photographer', '摄影师'), status: STATUSES[place] ?? 'resting' },
      online: place < 2,
      currentWork: place ? null : { title },
      currentWorkItem: null,
      openWorkCount: place ? 0 : 3,
      tags: place ? [] : ['browser'],
    }),
  )

  return (
    <>
      <Specimen name="WorkTable, and empty">
        <div className="w-full">
          <WorkTable rows={rows} empty={empty} />
          <WorkTable rows={[]} empty={empty} />
        </div>
      </Specimen>
      <Specimen name="ActivityFeed: folded, empty" columns>
        <ActivityFeed items={deeds} initial={2} empty={empty} />
        <ActivityFeed items={[]} empty={empty} />
      </Specimen>
      <Specimen name="DocumentList, and empty" columns>
        <DocumentList docs={docs} empty={empty} />
        <DocumentList docs={[]} empty={empty} />
      </Specimen>
      <Specimen name="ColleagueCard: at work, free, offline">
        <div className="kv-mates w-full">
          {colleagues.map((colleague) => (
            <ColleagueCard key={colleague.person.id} card={colleague} />
          ))}
        </div>
      </Specimen>
    </>
  )
}
