// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { downloadImage } from './image-actions'

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

test.each([
  ['a picture is saved', 200, undefined, ['saves cup.png'], 'imageView.downloaded'],
  ['an error page is not saved as the picture', 404, undefined, ['opens https://x.y/a'], undefined],
  ['an address for downloads is opened', 200, 'https://x.y/b', ['opens https://x.y/b'], undefined],
  ['a script is not opened', 200, 'java\nscript:alert(1)', [], undefined],
])('%s', async (_, status, downloadSrc, followed, notice) => {
  const links: string[] = []
  vi.stubGlobal('fetch', async () => new Response('bytes', { status }))
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:1')
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    links.push(this.download ? `saves ${this.download}` : `opens ${this.href}`)
  })
  expect(await downloadImage('https://x.y/a', 'cup.png', downloadSrc)).toBe(notice)
  expect(links).toEqual(followed)
})
