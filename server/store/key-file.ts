import { randomBytes } from 'node:crypto'
import * as fs from 'node:fs'

const KEY_BYTES = 32

/** Made at its first use. `loss` tells the log what ends with a key that was damaged. */
export function keyFile(path: string, log: (line: string) => void, loss: string): Buffer {
  const known = fs.existsSync(path) ? fs.readFileSync(path) : undefined
  if (known?.length === KEY_BYTES) return known
  if (known) log(`${path} was damaged and is made anew; ${loss}`)
  const key = randomBytes(KEY_BYTES)
  fs.writeFileSync(path, key, { mode: 0o600 })
  return key
}
