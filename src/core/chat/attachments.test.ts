// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { translate } from '../i18n'
import { fileDownloadUrl, planAttachmentQueue, takeWithinLimit, uploadAll, uploadProblemsText } from './attachments'

test('a message takes ten files, the earliest first', () => {
  const queued = [...'abcdefgh']
  expect(planAttachmentQueue(queued, 'i', [...'jkl'])).toEqual({
    queued: [...queued, 'i'],
    last: 'j',
    left: ['k', 'l'],
  })
  expect(takeWithinLimit(['a', 'b', 'c'], 12)).toEqual({ take: [], left: ['a', 'b', 'c'] })
})

test('one failed upload costs only its own file, and every problem is named', async () => {
  const { uploaded, failed } = await uploadAll({
    files: [{ name: 'a.png' }, { name: 'b.exe' }, { name: 'c.png' }],
    upload: ({ name }) => (name.endsWith('.exe') ? Promise.reject(new Error('refused')) : Promise.resolve(name)),
  })
  expect(uploaded).toEqual(['a.png', 'c.png'])
  expect(uploadProblemsText(failed, translate, [{ name: 'x' }, { name: 'y' }])).toMatch(/b\.exe.*refused；.*10.*x、y$/)
  expect(uploadProblemsText([], translate)).toBeNull()
})

test('a file is saved from its download address, unless that is a script', () => {
  expect(fileDownloadUrl({ url: '/view', downloadUrl: '/save' })).toBe('/save')
  expect(fileDownloadUrl({ url: 'java\nscript:alert(1)' })).toBeUndefined()
})
