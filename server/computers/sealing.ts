// For the one kind of secret that must be read back: the password of a VM's administrator.
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { join } from 'node:path'
import type { App } from '../app'
import { keyFile } from '../store/key-file'

const keyOf = ({ settings }: App) =>
  keyFile(join(settings.dataDir, 'sealing.key'), settings.log, 'the passwords of VMs must be set again')

export function seal(app: App, secret: string): string {
  const nonce = randomBytes(12)
  const cipher = createCipheriv('aes-256-gcm', keyOf(app), nonce)
  const sealed = Buffer.concat([cipher.update(secret), cipher.final()])
  return Buffer.concat([nonce, cipher.getAuthTag(), sealed]).toString('base64')
}

/** Nothing when it was sealed with another key. */
export function unseal(app: App, text: string): string | undefined {
  const bytes = Buffer.from(text, 'base64')
  try {
    const decipher = createDecipheriv('aes-256-gcm', keyOf(app), bytes.subarray(0, 12))
    decipher.setAuthTag(bytes.subarray(12, 28))
    return Buffer.concat([decipher.update(bytes.subarray(28)), decipher.final()]).toString()
  } catch {
    return undefined
  }
}
