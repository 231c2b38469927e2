// The computer's side of the relay: it fetches what waits for it, and encrypts what was asked of it.
//
// 1. The relay's folder holds only what the sender has encrypted, and only until it is delivered or has waited too long.
// 2. What waits for a computer is delivered when it is back, also after a restart.
import { createHash, createPrivateKey, createPublicKey, generateKeyPairSync } from 'node:crypto'
import * as fs from 'node:fs'
import { dirname, join } from 'node:path'
import { type Bytes, toBase64 } from '@/core/rules/bytes'
import {
  createFileKey,
  decryptFilePart,
  encryptFilePart,
  openSealedFileKey,
  partSizesOf,
  sealFileKey,
} from '@/core/rules/computers/file-cipher'
import type { App } from '../../app'
import { found, invalid } from '../../http/refusal'
import { inMemory } from '../../memory'
import { DAY, fromNow } from '../../time'
import { findWorkplace } from '../workplace'
import { Folders, failureText } from './folders'
import type { TransferRecord } from './records'

const LONGEST_WAIT_MS = 7 * DAY

const relayFolder = ({ settings }: App, transferId = '') => join(settings.dataDir, 'relay', transferId)
export const partPath = (app: App, transferId: string, partNumber: number) =>
  join(relayFolder(app, transferId), String(partNumber))

export async function storePart(app: App, transferId: string, partNumber: number, bytes: Uint8Array): Promise<void> {
  await fs.promises.mkdir(relayFolder(app, transferId), { recursive: true })
  const path = partPath(app, transferId, partNumber)
  try {
    await fs.promises.writeFile(path, bytes)
  } catch (error) {
    // What a full disk cuts short would keep it full.
    fs.rmSync(path, { force: true })
    throw error
  }
}

export const eraseParts = (app: App, transferId: string) =>
  fs.rmSync(relayFolder(app, transferId), { recursive: true, force: true })

/** Made at first use, and kept: what was sealed to it may wait over a restart. */
function deviceKey({ settings }: App, computerId: string): Bytes {
  const path = join(settings.dataDir, 'device-keys', computerId)
  if (!fs.existsSync(path)) {
    fs.mkdirSync(dirname(path), { recursive: true })
    fs.writeFileSync(path, generateKeyPairSync('x25519').privateKey.export({ type: 'pkcs8', format: 'der' }), {
      mode: 0o600,
    })
  }
  return fs.readFileSync(path)
}

export function devicePublicKey(app: App, computerId: string): string {
  const privateKey = createPrivateKey({ key: Buffer.from(deviceKey(app, computerId)), type: 'pkcs8', format: 'der' })
  return toBase64(Buffer.from(createPublicKey(privateKey).export({ format: 'jwk' }).x ?? '', 'base64url'))
}

type Change = Partial<TransferRecord>

const damaged = (): never => {
  throw invalid('文件解密失败，内容可能已损坏')
}

async function deliver(app: App, transfer: TransferRecord, folders: Folders): Promise<Change> {
  const { id: transferId, sealedDek, partSizes = [] } = transfer
  const own = await crypto.subtle.importKey('pkcs8', deviceKey(app, transfer.computerId), 'X25519', false, [
    'deriveBits',
  ])
  const key = sealedDek && (await openSealedFileKey(own, transferId, sealedDek).catch(damaged))
  const arrival = folders.receive(transfer.relativePath, transfer.sizeBytes)
  try {
    let offset = 0
    for (const index of partSizes.keys()) {
      const stored = await fs.promises.readFile(partPath(app, transferId, index + 1))
      const part = { transferId, index, isLast: index === partSizes.length - 1 }
      const plain = key ? await decryptFilePart(key, part, stored).catch(damaged) : stored
      arrival.write(offset, plain)
      offset += plain.length
    }
    return { status: 'completed', relativePath: arrival.commit(transfer.sha256 ?? '') }
  } finally {
    arrival.discard()
  }
}

async function stage(app: App, transfer: TransferRecord, folders: Folders): Promise<Change> {
  const { id: transferId } = transfer
  const key = createFileKey()
  const sealedDek = await sealFileKey(transfer.recipientPublicKeyB64 ?? '', transferId, key)
  if (!sealedDek) throw invalid('接收方的公钥无效')
  const { path, sizeBytes } = folders.file(transfer.relativePath)
  const partSizes = partSizesOf(sizeBytes)
  const hash = createHash('sha256')
  const file = await fs.promises.open(path)
  try {
    for (const [index, size] of partSizes.entries()) {
      const { buffer: plain, bytesRead } = await file.read(new Uint8Array(size), 0, size)
      if (bytesRead < size) throw invalid('文件在读取时被改动，请重试')
      hash.update(plain)
      const part = { transferId, index, isLast: index === partSizes.length - 1 }
      await storePart(app, transferId, index + 1, await encryptFilePart(key, part, plain))
    }
  } finally {
    await file.close()
  }
  return { status: 'staged', sealedDek, partSizes, sizeBytes, sha256: hash.digest('hex') }
}

const errands = inMemory(() => new Map<string, Promise<void>>())

function settle(app: App, transferId: string, change: Change): void {
  const transfer = app.db.fileTransfers.get(transferId)
  if (transfer) app.store.write(() => app.db.fileTransfers.update(transfer, change))
  if (change.status !== 'staged') eraseParts(app, transferId)
}

function errandFor({ direction, status }: TransferRecord) {
  if (direction === 'to_computer') return status === 'staged' ? deliver : undefined
  return status === 'pending' ? stage : undefined
}

export function runErrands(app: App): void {
  for (const transfer of app.db.fileTransfers.all()) {
    const { id, companyId, computerId, employeeId, status, createdAt } = transfer
    if (status === 'completed' || status === 'failed' || errands(app).has(id)) continue
    const errand = errandFor(transfer)
    const workplace = findWorkplace(app, companyId, computerId, employeeId)
    if (createdAt < fromNow(-LONGEST_WAIT_MS)) settle(app, id, { status: 'failed', errorMessage: '传输已过期' })
    else if (errand && workplace?.computer.status !== 'offline') {
      const running = Promise.resolve()
        .then(() => errand(app, transfer, new Folders(app, found(workplace, 'Computer'))))
        .catch((error): Change => ({ status: 'failed', errorMessage: failureText(app, error) }))
        .then((change) => settle(app, id, change))
        .catch(app.reportFault)
        .finally(() => errands(app).delete(id))
      errands(app).set(id, running)
    }
  }
}

export const finishErrands = (app: App) => Promise.all(errands(app).values())
