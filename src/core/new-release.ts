import { onceSafe, wouldLose } from './device/unsaved'
import { readStored, writeStored } from './storage'

const RELOADED_FOR_KEY = 'mirvox.reloadedFor'

const entryScriptOf = (page: Document) => page.querySelector('script[type="module"][src]')?.getAttribute('src')

/**
 * After a new release the old lazy code is gone, and only a fresh page knows the new names. Resolves to whether the
 * server now hands out another client; then the page reloads as soon as nothing would be lost. It isn't asked for while
 * the server is merely out of reach, and only once a release, should a cache keep the old page.
 */
export async function reloadIfReleased(): Promise<boolean> {
  const html = await fetch(location.pathname, { cache: 'no-store' }).then(
    (response) => response.text(),
    () => '',
  )
  const released = entryScriptOf(new DOMParser().parseFromString(html, 'text/html'))
  const running = entryScriptOf(document)
  const step = `${running} ${released}`
  if (!released || released === running || readStored(RELOADED_FOR_KEY) === step) return false
  onceSafe(wouldLose, () => {
    writeStored(RELOADED_FOR_KEY, step)
    if (readStored(RELOADED_FOR_KEY) === step) location.reload()
  })
  return true
}
