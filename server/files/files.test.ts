import { readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from 'vitest'
import type { ApiMessage } from '@/core/api/chat/messages'
import type { Attachment, PresignedUpload, UploadCapabilities } from '@/core/api/chat/uploads'
import { type Caller, conversations, type TestServer } from '../testing'
import { test } from '../testing/fixture'
import { samples } from './samples/samples'

const uploadsOf = (server: TestServer) => readdirSync(join(server.dataDir, 'uploads'))
const upload = (caller: Caller, name: string, mime: string) =>
  caller.post<Attachment>('/uploads', { name, mime, dataBase64: btoa('content') })

test('a signed upload takes only the announced file, once', async ({ server, owner }) => {
  const { uploadUrl, publicUrl } = await owner.post<PresignedUpload>('/uploads/presign', {
    name: '../a.txt',
    mime: 'text/plain',
    size: 5,
  })
  const put = async (url: string, body: string, type = 'text/plain') =>
    (await fetch(url, { method: 'PUT', body, headers: { 'content-type': type } })).status
  const address = server.url + publicUrl
  expect(await put(uploadUrl, 'too long')).toBe(400)
  expect(await put(uploadUrl, 'hello', 'text/html')).toBe(400)
  expect(await put(address, 'hello')).toBe(403)
  expect(uploadsOf(server)).toEqual([])
  expect(await put(uploadUrl, 'hello')).toBe(200)
  await put(uploadUrl, 'other')
  await server.restart()
  expect(await (await fetch(address, { headers: { range: 'bytes=1-3' } })).text()).toBe('ell')
  expect((await fetch(address.replace('until=', 'until=9'))).status).toBe(403)
})

test('an upload whose record can’t be saved leaves no bytes on the disk', async ({ server, owner }) => {
  const { uploadUrl } = await owner.post<PresignedUpload>('/uploads/presign', {
    name: 'a',
    mime: 'text/plain',
    size: 5,
  })
  rmSync(join(server.dataDir, 'records.jsonl'))
  await expect(upload(owner, 'a', 'text/plain')).rejects.toMatchObject({ status: 500 })
  const { status } = await fetch(uploadUrl, { method: 'PUT', body: 'hello', headers: { 'content-type': 'text/plain' } })
  expect(status).toBe(500)
  expect(uploadsOf(server)).toEqual([])
})

test('a company can upload as much as it is told', async ({ server, owner }) => {
  const limit = async () => (await owner.get<UploadCapabilities>('/uploads/capabilities')).maxBytes ?? 0
  const company = { ...server.app.db.companies.get(owner.companyId), id: owner.companyId }
  const entitlement = company.entitlement && { ...company.entitlement, maxUploadBytes: 40 * 2 ** 20 }
  server.write(() => server.app.db.companies.update(company, { entitlement }))
  const [type, size] = ['video/mp4', await limit()]
  const { uploadUrl, publicUrl } = await owner.post<PresignedUpload>('/uploads/presign', {
    name: 'a.mp4',
    mime: type,
    size,
  })
  const upload = { method: 'PUT', body: new Uint8Array(size), headers: { 'content-type': type } }
  expect([size, (await fetch(uploadUrl, upload)).status]).toEqual([40 * 2 ** 20, 200])
  const end = await fetch(server.url + publicUrl, { headers: { range: 'bytes=-3' } })
  expect([end.headers.get('content-range'), await end.text()]).toEqual([
    `bytes ${size - 3}-${size - 1}/${size}`,
    '\0\0\0',
  ])

  server.write(() => server.app.db.companies.update(company, { presignsUploads: false }))
  const dataBase64 = Buffer.alloc(await limit()).toString('base64')
  expect(await owner.post('/uploads', { name: 'a.mp4', mime: type, dataBase64 })).toMatchObject({ size: 25 * 2 ** 20 })
})

test('nothing that is uploaded can run as the client', async ({ server, owner }) => {
  await expect(upload(owner, 'page.HTML.', 'text/plain')).rejects.toMatchObject({ status: 415 })
  await expect(upload(owner, 'logo.png', 'image/svg+xml; charset=utf-8')).rejects.toMatchObject({ status: 415 })
  for (const mime of ['text/xml', 'text/javascript']) {
    const { headers } = await fetch(server.url + (await upload(owner, 'notes', mime)).url)
    expect(Object.fromEntries(headers)).toMatchObject({
      'content-type': 'application/octet-stream',
      'content-disposition': expect.stringMatching(/^attachment/),
      'x-content-type-options': 'nosniff',
    })
  }
})

test('an attachment is the stored upload, whatever the request says of it', async ({ owner, admin, member }) => {
  const { key, url } = await upload(owner, 'plan.txt', 'text/plain')
  const attachment = { key, url: 'javascript:alert(1)', name: 'other.pdf', kind: 'pdf' }
  const send = (caller: Caller, id: string) => caller.post<ApiMessage>(`/conversations/${id}/messages`, { attachment })
  expect((await send(owner, conversations.withAdmin)).attachments).toMatchObject([
    { url, name: 'plan.txt', kind: 'file' },
  ])
  await expect(send(member, conversations.care)).rejects.toMatchObject({ status: 400 })
  await expect(member.post('/uploads/refresh-url', { url })).rejects.toMatchObject({ status: 404 })
  expect(await admin.post('/uploads/refresh-url', { url })).toEqual({ key, url })
})

test('a portrait must be a JPEG', async ({ server, owner }) => {
  await expect(owner.post('/kovra/me/avatar', Buffer.from('<svg/>'))).rejects.toMatchObject({ code: 'avatar_format' })
  const { avatarUrl } = await owner.post<{ avatarUrl: string }>('/kovra/me/avatar', samples.gaiwan.bytes())
  expect((await fetch(server.url + avatarUrl)).headers.get('content-type')).toBe('image/jpeg')
})
