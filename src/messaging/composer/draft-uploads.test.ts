// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { Attachment } from '@/core/api/chat/uploads'
import { useSession } from '@/core/session/session'
import { useApp } from '@/core/stores/app'
import { uploadFile } from '@/core/transport/uploads'
import { attachFiles, uploadsOf } from './draft-uploads'

vi.mock('@/core/transport/uploads', async (original) => ({
  ...(await original<object>()),
  uploadFile: vi.fn(),
  uploadCapabilities: async () => ({
    maxBytes: 3,
    allowAnySafeFile: true,
    allowedMimes: [],
    blockedExtensions: ['exe'],
  }),
}))

const files = (...names: string[]) => names.map((name) => new File([name === 'big' ? 'large' : 'x'], name))
const attached = () =>
  useApp
    .getState()
    .composerDrafts.c1?.attachments.map(({ name }) => name)
    .join('')

beforeEach(() => {
  useSession.getState().clear()
  useSession.getState().setSession('token', { id: 'me', name: 'Me', email: '' }, 'one')
  vi.mocked(uploadFile).mockImplementation(async ({ name }): Promise<Attachment> => {
    if (name === '!') throw new Error('refused')
    return { name, url: name, kind: 'file' }
  })
})

test('batches side by side share the ten places, and what is left out or fails is named', async () => {
  await Promise.all([attachFiles('c1', files(...'abcdefgh')), attachFiles('c1', files(...'!ijk'))])
  expect([...(attached() ?? '')].sort().join('')).toBe('abcdefghi')
  expect(uploadsOf('c1')).toMatchObject({
    running: 0,
    problem: { text: expect.stringMatching(/^!.*refused；.*j、k$/) },
  })
})

test.each([
  ['outlasts a change of company', () => useSession.getState().setActiveCompany('two'), 'a'],
  ['goes with the person', () => useSession.getState().clear(), undefined],
])('an upload %s', async (_, meanwhile, expected) => {
  const uploading = attachFiles('c1', files('a'))
  meanwhile()
  await uploading
  expect(attached()).toBe(expected)
  expect(uploadsOf('c1').running).toBe(0)
})

test('what chat refuses is offered to a work computer, and nothing can be sent while that is decided', async () => {
  const uploading = attachFiles('c1', files('a', 'big', 'b.exe'), true)
  expect(uploadsOf('c1').running).toBeGreaterThan(0)
  await uploading
  expect(attached()).toBe('a')
  expect(uploadsOf('c1').offer?.candidates.map(({ reason }) => reason)).toEqual(['too_large', 'mime_not_in_chat'])
})
