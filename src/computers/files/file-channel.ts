// The "files" channel to a work computer: JSON requests, and the bytes of files in chunk frames.
//
// 1. Every request ends: with its answer, its time limit, or the channel.
// 2. One pull runs at a time. It counts as done only if no byte is missing, and size and checksum agree.
// 3. A push holds only a few slices of its file, and stops as soon as the computer refuses it.
import { computerFilesApi, type FileAction, type FileContext, type WorkspaceListing } from '@/core/api/computers/files'
import { MIB } from '@/core/format/bytes'
import { inReadersWords } from '@/core/format/computer-words'
import { translate } from '@/core/i18n'
import { chunkPayloadBytes, readFileChunkFrame, writeFileChunkFrame } from '@/core/rules/computers/file-frames'
import { countOrZero, parseJsonRecord, stringOrEmpty, stringOrNull, type UnknownRecord } from '@/core/rules/values'
import type { DirectChannel } from '../channels/direct-channel'
import { hasPeerConnections, negotiateChannel, openMuxChannel } from '../channels/open-channel'
import { peerConnectionPool } from '../channels/peer-pool'
import { Download, incomplete } from './download'
import { readListing } from './listing'
import { sha256Hex } from './sha256'

const REQUEST_TIMEOUT_MS = 15_000
const PUSH_COMMIT_TIMEOUT_MS = 60_000
const PULL_START_TIMEOUT_MS = 30_000
/** Each read of a file is a call to the browser's process, so one read serves many chunks. */
const READ_BYTES = 2 * MIB

interface Waiting {
  resolve(answer: UnknownRecord): void
  reject(error: Error): void
}

interface RemoteFile {
  transferId: string
  scope: string
  relPath: string
}

type OnBytes = (bytes: number) => void

const interrupted = () => new Error(translate('files.interrupted'))

export class DirectFileChannel {
  /** In the words that a computer has for it. */
  readonly transportBadge: string
  /** The computer or the network has closed it. */
  onLost?: () => void

  private reqSeq = 0
  private readonly pendingJson = new Map<string, Waiting>()
  private pull: (Waiting & { transferId: string; download: Download }) | null = null
  private lastPull: Promise<unknown> = Promise.resolve()

  constructor(private readonly direct: DirectChannel) {
    this.transportBadge = direct.pair?.includes('host') ? '局域网直连' : '点对点直连'
    direct.attach({
      onMessage: (message) => (typeof message === 'string' ? this.takeAnswer(message) : this.takeFrame(message)),
      onClose: () => this.lose(),
    })
  }

  get isOpen(): boolean {
    return this.direct.isOpen
  }

  async list(scope: string, subpath: string): Promise<WorkspaceListing> {
    return readListing(await this.ask('list', scope, subpath), subpath)
  }

  async mkdir(scope: string, subpath: string): Promise<string> {
    return stringOrNull((await this.ask('mkdir', scope, subpath)).relPath) ?? subpath
  }

  async remove(scope: string, subpath: string): Promise<void> {
    await this.ask('delete', scope, subpath)
  }

  async pushFile(to: RemoteFile, file: Blob, onProgress: OnBytes): Promise<{ relPath: string; sha256: string }> {
    const { transferId } = to
    const sha256 = await sha256Hex(file)
    const ready = await this.rpc(transferId, { type: 'push_init', ...to, sizeBytes: file.size, sha256 })

    const refusal = new AbortController()
    this.pendingJson.set(transferId, { resolve() {}, reject: (error) => refusal.abort(error) })
    try {
      await this.sendChunks(file, ready, onProgress, refusal.signal)
    } finally {
      this.pendingJson.delete(transferId)
    }

    const done = await this.rpc(transferId, { type: 'push_commit', transferId, sha256 }, PUSH_COMMIT_TIMEOUT_MS)
    return { relPath: stringOrNull(done.relPath) ?? to.relPath, sha256: stringOrNull(done.sha256) ?? sha256 }
  }

  /** Waits for the pulls before it. */
  pullFile(from: RemoteFile, onProgress?: OnBytes): Promise<Blob> {
    const pulled = this.lastPull.then(() => this.pullNow(from, new Download(onProgress)))
    this.lastPull = pulled.then(
      () => {},
      () => {},
    )
    return pulled
  }

  close(): void {
    this.direct.close()
    const error = new Error(translate('files.channelClosed'))
    for (const { reject } of this.pendingJson.values()) reject(error)
    this.pendingJson.clear()
    this.pull?.reject(error)
  }

  private lose(): void {
    this.close()
    this.onLost?.()
  }

  private ask(type: string, scope: string, subpath: string): Promise<UnknownRecord> {
    const reqId = `req-${++this.reqSeq}-${Date.now()}`
    return this.rpc(reqId, { type, reqId, scope, subpath })
  }

  private async rpc(id: string, message: object, timeoutMs = REQUEST_TIMEOUT_MS): Promise<UnknownRecord> {
    if (!this.isOpen) throw new Error(translate('files.channelLost'))
    let timer: ReturnType<typeof setTimeout> | undefined
    try {
      return await new Promise((resolve, reject) => {
        this.pendingJson.set(id, { resolve, reject })
        timer = setTimeout(() => reject(new Error(translate('files.timeout'))), timeoutMs)
        this.direct.send(JSON.stringify(message))
      })
    } finally {
      clearTimeout(timer)
      this.pendingJson.delete(id)
    }
  }

  private async sendChunks(file: Blob, ready: UnknownRecord, onProgress: OnBytes, refusal: AbortSignal): Promise<void> {
    const { direct } = this
    const chunkBytes = chunkPayloadBytes(direct.maxMessageBytes, ready.chunkBytes)
    const readBytes = chunkBytes * Math.ceil(READ_BYTES / chunkBytes)
    const read = (from: number) => {
      const reading = file.slice(from, from + readBytes).arrayBuffer()
      // It may fail while an earlier slice is being sent.
      reading.catch(() => {})
      return reading
    }
    const check = () => {
      if (!this.isOpen) throw interrupted()
      refusal.throwIfAborted()
    }

    let position = countOrZero(ready.acceptedOffset)
    onProgress(position)
    for (let next = read(position); position < file.size; ) {
      const slice = new Uint8Array(await next)
      next = read(position + slice.length)
      for (let at = 0; at < slice.length; at += chunkBytes) {
        for (check(); direct.isCongested; check()) await direct.drain()
        const payload = slice.subarray(at, at + chunkBytes)
        try {
          direct.send(writeFileChunkFrame(String(ready.transferHex), position, payload))
        } catch {
          throw interrupted()
        }
        position += payload.length
        onProgress(position)
      }
    }
    check()
  }

  private async pullNow(from: RemoteFile, download: Download): Promise<Blob> {
    const { transferId } = from
    // Before the request: frames may come ahead of its answer.
    const done = new Promise<UnknownRecord>((resolve, reject) => {
      this.pull = { transferId, download, resolve, reject }
    })
    try {
      const started = this.rpc(transferId, { type: 'pull_init', ...from }, PULL_START_TIMEOUT_MS)
      return await download.finish(await Promise.race([done, started.then(() => done)]))
    } finally {
      download.cancel()
      this.pull = null
    }
  }

  private takeAnswer(text: string): void {
    const answer = parseJsonRecord(text)
    if (!answer) return
    const id = String(answer.reqId ?? answer.transferId)
    const pull = this.pull?.transferId === id ? this.pull : undefined
    if (answer.type === 'pull_done') pull?.resolve(answer)
    else if (answer.type !== 'error') this.pendingJson.get(id)?.resolve(answer)
    else
      for (const waiting of [this.pendingJson.get(id), pull])
        waiting?.reject(new Error(inReadersWords(stringOrEmpty(answer.message)) || translate('files.failed')))
  }

  private takeFrame(message: ArrayBuffer): void {
    const frame = readFileChunkFrame(new Uint8Array(message))
    if (!frame || !this.pull) return
    if (frame.offset === this.pull.download.sizeBytes) this.pull.download.append(frame.payload)
    else {
      this.pull.reject(incomplete())
      // The rest of this file is on its way, and would be taken for the next one.
      this.lose()
    }
  }
}

type FileChannelRequest = FileContext & { action?: FileAction; signal?: AbortSignal }

async function withSession(
  computerId: string,
  { action = 'workspace_browse', signal, ...context }: FileChannelRequest,
) {
  const grant = await computerFilesApi.fileSession(computerId, { ...context, action }).catch(() => null)
  return grant && { computerId, agentId: context.agentId, grant, signal }
}

/** Only on a connection that already stands. */
export async function openMuxFileChannel(computerId: string, wish: FileChannelRequest) {
  const request = peerConnectionPool.size() > 0 && (await withSession(computerId, wish))
  const direct = request && (await openMuxChannel('files', request))
  return direct ? new DirectFileChannel(direct) : null
}

export async function openDirectFileChannel(computerId: string, wish: FileChannelRequest) {
  const request = hasPeerConnections() && (await withSession(computerId, wish))
  const direct = request && (await negotiateChannel('files', request)).channel
  return direct ? new DirectFileChannel(direct) : null
}
