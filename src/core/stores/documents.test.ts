import { expect, test } from 'vitest'
import type { DocumentSummary } from '../api/knowledge/documents'
import { useDocuments } from './documents'
import { holdRequests } from './held-server.fixture'

const server = holdRequests()
const { load, select, create } = useDocuments.getState()

test('a document deleted elsewhere is no longer selected', async () => {
  await server.emit({ type: 'doc.changed' })
  expect(server.waiting()).toEqual([])
  void load()
  await server.answer('GET /documents', { documents: [{ id: 'a' }, { id: 'b' }] })
  select('a')
  await server.emit({ type: 'doc.changed' })
  await server.answer('GET /documents', { documents: [{ id: 'b' }] })
  expect(useDocuments.getState()).toMatchObject({ list: [{ id: 'b' }], selectedId: null })
})

test('a document deleted while it is open stays until it is left', async () => {
  useDocuments.setState({ list: [{ id: 'a' }, { id: 'b' }] as DocumentSummary[], selectedId: 'a', loaded: true })
  const leave = useDocuments.getState().hold('a')
  await server.emit({ type: 'doc.changed' })
  await server.answer('GET /documents', { documents: [{ id: 'b' }] })
  expect(useDocuments.getState()).toMatchObject({ list: [{ id: 'a' }, { id: 'b' }], selectedId: 'a', goneIds: ['a'] })
  leave()
  expect(useDocuments.getState()).toMatchObject({ list: [{ id: 'b' }], selectedId: null })
})

test('a document made while an older list is on its way is no deleted one', async () => {
  useDocuments.setState({ list: [], loaded: true })
  await server.emit({ type: 'doc.changed' })
  const older = await server.take('GET /documents')
  void create()
  await server.answer('POST /documents', { id: 'new' })
  const leave = useDocuments.getState().hold('new')
  await older.answer({ documents: [{ id: 'b' }] })
  expect(useDocuments.getState()).toMatchObject({ list: [{ id: 'new' }, { id: 'b' }], goneIds: [] })
  leave()
})

test('a create tried again after a server failure is the same request', async () => {
  void create({ title: 'Plan' }).catch(() => {})
  const first = await server.take('POST /documents')
  await first.answer({}, 502)
  void create({ title: 'Plan' })
  const second = await server.take('POST /documents')
  await second.answer({ id: 'a' })
  expect(second.body).toEqual(first.body)
  expect(useDocuments.getState()).toMatchObject({ list: [{ id: 'a' }], selectedId: 'a' })
})

test('a document made late is listed, but not opened over one that was chosen meanwhile', async () => {
  useDocuments.setState({ list: [{ id: 'a' }, { id: 'b' }] as DocumentSummary[], selectedId: 'a', loaded: true })
  void create()
  select('b')
  await server.answer('POST /documents', { id: 'new' })
  expect(useDocuments.getState()).toMatchObject({ list: [{ id: 'new' }, { id: 'a' }, { id: 'b' }], selectedId: 'b' })
})
