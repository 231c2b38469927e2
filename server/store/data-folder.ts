import * as fs from 'node:fs'
import { join } from 'node:path'

/** Raise it when the stored records no longer fit their types, and a table's `withDefaults` can't make them. */
const VERSION = '2'

export const JOURNAL = 'records.jsonl'
const ASIDE = 'set-aside-'

/** Into a folder of its own inside the data folder, which is kept from git and from the development server. */
function setAside(dataDir: string): string {
  const others = fs.readdirSync(dataDir).filter((name) => name !== JOURNAL && !name.startsWith(ASIDE))
  const aside = fs.mkdtempSync(join(dataDir, `${ASIDE}${new Date().toISOString().slice(0, 10)}-`))
  // The journal last: a start that is killed halfway leaves it to be found again.
  for (const name of [...others, JOURNAL]) fs.renameSync(join(dataDir, name), join(aside, name))
  return aside
}

/** Leaves a folder that is empty, or holds records of today's shape. */
export function prepareDataFolder(dataDir: string, log: (line: string) => void): void {
  fs.mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  const stamp = join(dataDir, 'version')
  if (fs.existsSync(stamp) && fs.readFileSync(stamp, 'utf8').trim() === VERSION) return
  if (fs.existsSync(join(dataDir, JOURNAL))) {
    log(
      `${dataDir} was written by another version. Its data was set aside in ${setAside(dataDir)}; the examples start anew.`,
    )
  }
  fs.writeFileSync(stamp, `${VERSION}\n`, { flush: true })
}
