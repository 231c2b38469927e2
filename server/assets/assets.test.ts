import { expect } from 'vitest'
import type {
  AssetPage,
  FileAsset,
  KnowledgeAsset,
  KnowledgeLineage,
  TaskAsset,
  WorkItemLineage,
} from '@/core/api/knowledge/assets'
import { found } from '../http/refusal'
import { companies, conversations, people, type SignedIn } from '../testing'
import { test as plainTest } from '../testing/fixture'
import { createWorkItem, setWorkStatus } from '../work/work-items'

const test = plainTest.extend({ layers: ['crowd'] })

const titles = async (caller: SignedIn, list: string) =>
  (await caller.get<AssetPage<{ title?: string; name?: string }>>(`/kovra/assets/${list}`)).rows.map(
    ({ title, name }) => title ?? name,
  )

test('a long list is read in pages, each row once, and a bad filter is refused by its code', async ({
  server,
  member,
}) => {
  const lab = await server.signIn(people.labOwner.email)
  const ids: string[] = []
  for (let cursor: string | null = ''; cursor !== null; ) {
    const page: AssetPage<KnowledgeAsset> = await lab.get(`/kovra/assets/knowledge?cursor=${cursor}`)
    ids.push(...page.rows.map(({ id }) => id))
    cursor = page.nextCursor
  }
  const published = server.app.db.knowledge.by('company', companies.lab).filter(({ status }) => status === 'published')
  expect(published.length).toBeGreaterThan(60)
  expect(ids.toSorted()).toEqual(published.map(({ id }) => id).toSorted())

  // A file that was delivered twice stands once for each piece of work, also where a page ends between the two.
  const { workItems } = server.app.db
  const [one, other] = workItems
    .by('company', companies.songjian)
    .filter(({ files }) => files.some(({ role }) => role === 'result'))
  server.write(() => workItems.update(found(other, 'Work'), { files: one?.files }))
  const owner = await server.signIn(people.owner.email)
  const delivered: string[] = []
  for (let cursor: string | null = ''; cursor !== null; ) {
    const page: AssetPage<FileAsset> = await owner.get(
      `/kovra/assets/deliverables?include=files&limit=1&cursor=${cursor}`,
    )
    delivered.push(...page.rows.map(({ id, workItem }) => `${id} ${workItem?.id}`))
    cursor = page.nextCursor
  }
  expect(delivered).toHaveLength(new Set(delivered).size)
  expect(delivered.filter((each) => each.startsWith(`${one?.files[0]?.key} `))).toHaveLength(2)

  const refusals = {
    skills: 'asset_admin_only',
    'sops?cursor=gone': 'invalid_cursor',
    'sops?from=2026-02-02&to=2026-02-01': 'invalid_time',
    'sops?scopeType=world': 'invalid_scope',
    'sops?departmentId=dept-kilns': 'asset_filter_forbidden',
  }
  for (const [asked, code] of Object.entries(refusals))
    await expect(member.get(`/kovra/assets/${asked}`)).rejects.toMatchObject({ code })
})

test('finished work leads back to its message and its run, for those who may see them', async ({
  server,
  owner,
  member,
}) => {
  const message = server.say(conversations.withWriter, people.owner.id, '请整理春茶器的卖点')
  const draft = {
    companyId: companies.songjian,
    title: '整理卖点',
    createdBy: people.owner.id,
    ownerId: 'yan',
    projectId: 'p-spring',
  }
  const item = server.write(() => createWorkItem(server.app, { ...draft, source: { type: 'message', id: message.id } }))
  await expect.poll(() => server.app.db.workItems.get(item.id)?.status).toBe('reviewing')
  server.write(() => setWorkStatus(server.app, item, 'completed'))

  const [row] = (await owner.get<AssetPage<TaskAsset>>('/kovra/assets/task-history?q=整理卖点')).rows
  expect(row).toMatchObject({ id: item.id, runs: { total: 1, completed: 1 }, deliverables: 1 })
  const lineageFor = (caller: SignedIn) => caller.get<WorkItemLineage>(`/kovra/assets/work-items/${item.id}/lineage`)
  const own = await lineageFor(owner)
  expect(own.source).toMatchObject({ visible: true, excerpt: '请整理春茶器的卖点' })
  expect(own.audit.at(-1)?.detail).toEqual({ from: 'reviewing', to: 'completed' })
  expect(await titles(owner, 'deliverables?include=files')).toContain(own.files?.[0]?.name)
  expect(await lineageFor(member)).toMatchObject({ source: { visible: false, excerpt: '' }, files: [], audit: [] })

  server.write(() => server.app.db.projects.update({ id: 'p-spring' }, { restricted: true, members: [] }))
  expect(await titles(member, 'task-history')).not.toContain('整理卖点')
  await expect(lineageFor(member)).rejects.toMatchObject({ code: 'asset_not_found' })
})

test('knowledge shows who cites it, and no reference gives away what the reader may not see', async ({
  server,
  owner,
  member,
}) => {
  const { knowledge } = server.app.db
  const cited = found(
    knowledge
      .by('company', companies.songjian)
      .find(({ status, scope }) => status === 'published' && scope.type === 'company'),
    'Knowledge',
  )
  const secret = server.say(conversations.withWriter, people.owner.id, '底价 120')
  const refs = [
    { kind: 'message', id: secret.id },
    { kind: 'knowledge_item', id: cited.id },
  ] as const
  server.write(() => knowledge.put({ ...cited, id: 'kn-citing', lineId: 'kn-citing', refs: [...refs] }))

  const lineageFor = (caller: SignedIn, id: string) =>
    caller.get<KnowledgeLineage>(`/kovra/assets/knowledge/${id}/lineage`)
  expect((await lineageFor(member, cited.id)).citedBy).toContainEqual(expect.objectContaining({ id: 'kn-citing' }))
  expect(JSON.stringify(await lineageFor(owner, 'kn-citing'))).toContain('底价')
  expect(JSON.stringify(await lineageFor(member, 'kn-citing'))).not.toContain('底价')
})
