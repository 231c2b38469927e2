import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type DataChannel, PeerConnection } from 'node-datachannel'
import { expect } from 'vitest'
import type { AiWorkspaceSession } from '@/core/api/computers/ai-workspaces'
import type { TransferPlan, TransferState, WorkspaceListing } from '@/core/api/computers/files'
import type { DirectAnswer, RemoteSession } from '@/core/api/computers/remote-sessions'
import { utf8 } from '@/core/rules/bytes'
import { muxLabel } from '@/core/rules/computers/channels'
import { createFileKey, encryptFilePart, sealFileKey } from '@/core/rules/computers/file-cipher'
import { setComputerStatus } from '../computers/computers'
import { found } from '../http/refusal'
import { computers, conversations, employees, people, type SignedIn, type TestServer } from '../testing'
import { test } from '../testing/fixture'
import { aiWorkspaceService } from './ai-workspace/channel'
import { fileService } from './files/channel'
import { type Service, sessionsAt } from './sessions'
import { findWorkplace } from './workplace'

const FILES = `/kovra/computers/${computers.desk}/files`
const AI = `/kovra/t3code/${computers.desk}`
const SLOWLY = { timeout: 10_000 }

const workspaceOf = ({ dataDir }: TestServer) => join(dataDir, 'workspaces', employees.writer.id)
const statusOf = async (answer: Promise<Response>) => (await answer).status

/** What a channel hears, and "closed" at its end. It says `first` when it opens. */
function listen(channel: DataChannel, ...first: object[]) {
  const heard: string[] = []
  channel.onOpen(() => {
    for (const message of first) channel.sendMessage(JSON.stringify(message))
  })
  channel.onMessage((message) => heard.push(JSON.parse(String(message)).type))
  channel.onClosed(() => heard.push('closed'))
  return heard
}

test('a connection carries only the channels that were granted, and only while the right lasts', async ({
  server,
  owner,
}) => {
  const designer = await server.signIn(people.designer.email)
  const granted = await designer.post<RemoteSession>(`${AI}/sessions`, { mode: 'view' })
  const peer = new PeerConnection('browser', { iceServers: [], bindAddress: '127.0.0.1' })
  const gathered = new Promise((resolve) =>
    peer.onGatheringStateChange((state) => state === 'complete' && resolve(null)),
  )
  const list = { type: 'list', reqId: '1', scope: 'workspace', subpath: '' }
  const ofAnotherKind = listen(peer.createDataChannel('files'), list)
  const plain = listen(peer.createDataChannel('t3code'))
  await gathered
  const direct = (who: SignedIn, ticket: string) =>
    who.request('POST', `${AI}/sessions/${granted.sessionId}/direct`, { ticket, offer: peer.localDescription() })
  expect([await statusOf(direct(owner, granted.ticket)), await statusOf(direct(designer, 'guess'))]).toEqual([404, 403])
  const { answer }: DirectAnswer = await (await direct(designer, granted.ticket)).json()
  peer.setRemoteDescription(answer.sdp, 'answer')
  await expect.poll(() => ofAnotherKind, SLOWLY).toEqual(['closed'])

  const mux = ({ sessionId, ticket }: RemoteSession) =>
    listen(
      peer.createDataChannel(muxLabel('files', sessionId)),
      { type: 'kovra_mux_auth', kind: 'files', sessionId, ticket },
      list,
    )
  const own = await designer.post<RemoteSession>(`${FILES}/sessions`)
  const admitted = mux(own)
  await expect.poll(() => admitted, SLOWLY).toEqual(['kovra_mux_ok', 'list_ok'])
  const refused = [
    listen(peer.createDataChannel('t3code')),
    mux(own),
    mux(await designer.post(`${AI}/sessions`, { mode: 'view' })),
    mux(await owner.post(`/kovra/computers/${computers.hosted}/files/sessions`)),
  ]
  await expect.poll(() => refused.map((heard) => heard.at(-1)), SLOWLY).toEqual(refused.map(() => 'closed'))
  expect([refused.flat().filter((type) => type.endsWith('_ok')), plain]).toEqual([[], []])

  server.write(() => server.app.db.grants.remove(server.app.db.grants.all()))
  await expect.poll(() => [plain.at(-1), admitted.at(-1)], SLOWLY).toEqual(['closed', 'closed'])
  peer.close()
})

test('a channel ends with the switch of its feature, and so does a transfer', async ({ server, owner }) => {
  const plan = { direction: 'to_computer', plane: 'workspace_tab', targetDir: 'plans', fileName: 'a', sizeBytes: 1 }
  const { transfer } = await owner.post<TransferPlan>(`${FILES}/transfers`, plan)
  await Promise.all([owner.post(`${FILES}/sessions`), owner.post(`${AI}/sessions`, { mode: 'view' })])
  const { companies, employees: staff } = server.app.db
  const { companyId } = found(staff.get(employees.writer.id), 'writer')
  const desk = found(findWorkplace(server.app, companyId, computers.desk), 'desk')
  const open = () =>
    [fileService, aiWorkspaceService].map((kind) => sessionsAt(server.app, kind as Service, desk).length)
  expect(open()).toEqual([1, 1])
  const company = found(companies.get(companyId), 'company')
  const flagOverrides = { ...company.flagOverrides, kovra_computer_files: false }
  server.write(() => companies.update(company, { flagOverrides }))
  expect(open()).toEqual([0, 1])
  await expect(owner.get(`${FILES}/transfers/${transfer.id}`)).rejects.toMatchObject({ status: 403 })
})

test('with the right to a computer end its sessions, at once, and what was planned to and from it', async ({
  server,
}) => {
  const designer = await server.signIn(people.designer.email)
  const { entries } = await designer.get<WorkspaceListing>(`${FILES}/entries`)
  const [file] = entries.filter(({ kind }) => kind === 'file')
  const plan = (terms: object) =>
    designer.post<TransferPlan>(`${FILES}/transfers`, { plane: 'workspace_tab', fileName: 'a', sizeBytes: 1, ...terms })
  const planned = [
    await plan({ direction: 'to_computer', targetDir: 'plans' }),
    await plan({
      ...{ direction: 'from_computer', scope: 'workspace', relativePath: file?.relPath },
      recipientPublicKeyB64: 'B6N8vBQgk8i3VdwbEOhstCY3StFqqFPtC9/AsrhtHHw=',
    }),
  ]
  const statuses = () =>
    Promise.all(planned.map(({ transfer }) => statusOf(designer.request('GET', `${FILES}/transfers/${transfer.id}`))))
  await designer.post(`${FILES}/sessions`)
  const { app } = server
  const employee = app.db.employees.get(employees.writer.id)
  const open = () =>
    sessionsAt(app, fileService, found(findWorkplace(app, employee?.companyId ?? '', computers.desk), 'Computer'))
  expect([open().length, await statuses()]).toEqual([1, [200, 200]])

  server.write(() => app.db.grants.remove(app.db.grants.all()))
  expect([open().length, await statuses()]).toEqual([0, [403, 403]])
})

test('no path leaves the workspace, by ".." or by a link', async ({ server, owner }) => {
  await owner.get(`${FILES}/entries`)
  const outside = join(server.dataDir, 'outside')
  mkdirSync(outside)
  writeFileSync(join(outside, 'secret'), 'secret')
  symlinkSync(outside, join(workspaceOf(server), 'link'))
  symlinkSync(join(outside, 'new'), join(workspaceOf(server), 'dangling'))

  const transfer = {
    plane: 'workspace_tab',
    fileName: 'a',
    sizeBytes: 1,
    scope: 'workspace',
    recipientPublicKeyB64: 'A',
  }
  for (const path of ['../../outside/secret', join(outside, 'secret'), 'link/secret', 'dangling/x', 'a\0b']) {
    const attempts = [
      owner.request('GET', `${FILES}/entries?subpath=${encodeURIComponent(path)}`),
      owner.request('POST', `${FILES}/mkdir`, { subpath: path }),
      owner.request('POST', `${FILES}/delete`, { subpath: path }),
      owner.request('POST', `${FILES}/transfers`, { ...transfer, direction: 'to_computer', targetDir: path }),
      owner.request('POST', `${FILES}/transfers`, { ...transfer, direction: 'to_computer', fileName: path }),
      owner.request('POST', `${FILES}/transfers`, { ...transfer, direction: 'from_computer', relativePath: path }),
    ]
    expect(await Promise.all(attempts.map(statusOf)), path).toEqual(attempts.map(() => 400))
  }
  expect(await statusOf(owner.request('POST', `${FILES}/delete`, { subpath: './' }))).toBe(400)
  await owner.post(`${FILES}/delete`, { subpath: 'link' })
  const { entries } = await owner.get<WorkspaceListing>(`${FILES}/entries`)
  expect([entries.some(({ name }) => name === 'link'), readdirSync(outside)]).toEqual([false, ['secret']])
})

test('files wait for an offline computer, also over a restart; none is overwritten, and a damaged one fails', async ({
  server,
  owner,
}) => {
  const setStatus = (status: 'online' | 'offline') =>
    server.write(() => setComputerStatus(server.app, { id: computers.desk }, status))
  async function send(text: string, claimed = text) {
    const request = { plane: 'workspace_tab', direction: 'to_computer', fileName: 'a.txt', sizeBytes: text.length }
    const { transfer, devicePublicKeyB64 = '' } = await owner.post<TransferPlan>(`${FILES}/transfers`, request)
    const [at, key] = [`${FILES}/transfers/${transfer.id}`, createFileKey()]
    const sealedDek = await sealFileKey(devicePublicKeyB64, transfer.id, key)
    const summary = { sealedDek, sha256: createHash('sha256').update(claimed).digest('hex') }
    expect(await statusOf(owner.request('POST', `${at}/complete`, summary))).toBe(409)
    await owner.put(
      `${at}/content`,
      await encryptFilePart(key, { transferId: transfer.id, index: 0, isLast: true }, utf8(text)),
    )
    await owner.post(`${at}/complete`, summary)
    return at
  }
  setStatus('offline')
  const sent = [await send('one'), await send(''), await send('three', 'other')]
  const statuses = () => Promise.all(sent.map(async (at) => (await owner.get<TransferState>(at)).transfer.status))
  await server.restart()
  expect(await statuses()).toEqual(['staged', 'staged', 'staged'])

  setStatus('online')
  await expect.poll(statuses, SLOWLY).toEqual(['completed', 'completed', 'failed'])
  const inbox = join(workspaceOf(server), 'inbox')
  expect(
    readdirSync(inbox)
      .map((name) => readFileSync(join(inbox, name), 'utf8'))
      .sort(),
  ).toEqual(['', 'one'])
  expect(readdirSync(join(server.dataDir, 'relay'))).toEqual([])
})

test('whoever may only watch reads the AI workspace, and can neither change it nor reach the files', async ({
  server,
  member,
}) => {
  const { uiUrl, sessionId, uiToken } = await member.post<AiWorkspaceSession>(`${AI}/sessions`, { mode: 'control' })
  const ui = (method: string, rest: string, token = uiToken) =>
    server.anonymous.request(method, `/kovra/t3code/ui/${sessionId}/${rest}&t=${token}`)
  const drop = { plane: 'chat_drop', direction: 'to_computer', fileName: 'a', sizeBytes: 1 }
  const refusals = [
    ui('POST', 'upload?thread=th-orders&name=a&id=1'),
    member.request('POST', `${AI}/handoff`),
    member.request('GET', `${FILES}/entries`),
    member.request('POST', `${FILES}/sessions`),
    member.request('POST', `${FILES}/transfers`, { ...drop, plane: 'workspace_tab' }),
    member.request('POST', `${FILES}/transfers`, { ...drop, conversationId: conversations.withWriter }),
  ]
  expect(await Promise.all(refusals.map(statusOf))).toEqual(refusals.map(() => 403))
  expect(existsSync(join(workspaceOf(server), 'inbox/a'))).toBe(false)

  expect((await ui('GET', 'file?thread=th-shipping&entry=1')).headers.get('content-type')).toBe(
    'application/octet-stream',
  )
  expect([await statusOf(fetch(server.url + uiUrl)), await statusOf(ui('GET', 'threads?', 'guess'))]).toEqual([
    200, 404,
  ])
  await ui('POST', 'close?')
  expect(await statusOf(fetch(server.url + uiUrl))).toBe(404)
})

test('while a colleague controls the computer, an open workspace only reads', async ({ server, admin }) => {
  const designer = await server.signIn(people.designer.email)
  const { sessionId, uiToken } = await designer.post<AiWorkspaceSession>(`${AI}/sessions`, { mode: 'control' })
  const upload = (id: number) =>
    statusOf(
      server.anonymous.request(
        'POST',
        `/kovra/t3code/ui/${sessionId}/upload?thread=th-orders&name=a&id=${id}&t=${uiToken}`,
      ),
    )
  // The page repeats an upload by the other road.
  expect([await upload(1), await upload(1)]).toEqual([200, 200])
  await admin.post(`/kovra/desktops/${computers.desk}/control`, { action: 'take' })
  expect([await upload(2), readdirSync(join(workspaceOf(server), 'inbox'))]).toEqual([403, ['a']])
})
