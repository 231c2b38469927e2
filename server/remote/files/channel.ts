// The computer's side of the "files" channel.
import { createHash, randomBytes } from 'node:crypto'
import { createReadStream } from 'node:fs'
import type { Bytes } from '@/core/rules/bytes'
import { chunkPayloadBytes, readFileChunkFrame, writeFileChunkFrame } from '@/core/rules/computers/file-frames'
import { parseJsonRecord, stringOrEmpty, type UnknownRecord } from '@/core/rules/values'
import type { App } from '../../app'
import { conflict, found, invalid } from '../../http/refusal'
import type { Link } from '../link'
import type { Service, Session } from '../sessions'
import { mayOperate } from '../workplace'
import { type Arrival, Folders, failureText } from './folders'

/** With its header it fits the largest message of every peer. */
const CHUNK_BYTES = chunkPayloadBytes(65_536)
const READ_BYTES = 16 * CHUNK_BYTES

const newTransferHex = () => randomBytes(16).toString('hex')

class FileChannel {
  /** By their frames' id. */
  private readonly pushes = new Map<string, { transferId: string; arrival: Arrival }>()
  private isPulling = false
  private readonly folders: Folders

  constructor(
    private readonly app: App,
    private readonly link: Link,
    private readonly session: Session<undefined>,
  ) {
    this.folders = new Folders(app, session.workplace)
    link.onMessage = (message) => {
      if (typeof message === 'string') void this.takeRequest(parseJsonRecord(message) ?? {})
      else this.takeFrame(message as Bytes)
    }
    link.onClose(() => {
      for (const { arrival } of this.pushes.values()) arrival.discard()
    })
  }

  private async takeRequest(request: UnknownRecord): Promise<void> {
    const { reqId, transferId } = request
    try {
      this.link.sendJson({ reqId, transferId, ...(await this.answer(request)) })
    } catch (error) {
      this.link.sendJson({ reqId, transferId, type: 'error', message: failureText(this.app, error) })
    }
  }

  private answer({ type, scope = 'workspace', ...fields }: UnknownRecord) {
    const text = (name: string) => stringOrEmpty(fields[name])
    if (scope !== 'workspace') throw invalid('只能访问员工工作区')
    switch (type) {
      case 'list':
        return { type: 'list_ok', ...this.folders.list(text('subpath')) }
      case 'mkdir':
        return { type: 'mkdir_ok', relPath: this.folders.mkdir(text('subpath')) }
      case 'delete':
        return { type: 'delete_ok', relPath: this.folders.remove(text('subpath')) }
      case 'push_init':
        return this.beginPush(text('transferId'))
      case 'push_commit':
        return this.commitPush(text('transferId'), text('sha256'))
      case 'pull_init':
        return this.pull(text('transferId'), text('relPath'))
      default:
        throw invalid('不支持的操作')
    }
  }

  /** Place and size are those that the server has planned, whatever the request says. */
  private beginPush(transferId: string) {
    const planned = this.app.db.fileTransfers.get(transferId)
    const { userId, workplace } = this.session
    const isOwn = planned?.userId === userId && planned.employeeId === (workplace.employee?.id ?? null)
    const { relativePath, sizeBytes } = found(
      isOwn && planned.transport === 'p2p' && planned.status === 'pending' && planned,
      'Transfer',
    )
    const transferHex = newTransferHex()
    this.pushes.set(transferHex, { transferId, arrival: this.folders.receive(relativePath, sizeBytes) })
    return { type: 'push_ready', transferHex, acceptedOffset: 0, chunkBytes: CHUNK_BYTES }
  }

  /** Frames of a push that has already failed are still on their way, so an unknown id is passed over. */
  private takeFrame(message: Bytes): void {
    const frame = readFileChunkFrame(message)
    const push = frame && this.pushes.get(frame.transferHex)
    if (!push) return
    try {
      push.arrival.write(frame.offset, frame.payload)
    } catch (error) {
      this.endPush(frame.transferHex)
      this.link.sendJson({ type: 'error', transferId: push.transferId, message: failureText(this.app, error) })
    }
  }

  private commitPush(transferId: string, sha256: string) {
    const [transferHex, { arrival }] = found(
      [...this.pushes].find(([, push]) => push.transferId === transferId),
      'Transfer',
    )
    try {
      return { type: 'push_done', relPath: arrival.commit(sha256), sha256 }
    } finally {
      this.endPush(transferHex)
    }
  }

  private endPush(transferHex: string): void {
    this.pushes.get(transferHex)?.arrival.discard()
    this.pushes.delete(transferHex)
  }

  private async pull(transferId: string, relPath: string) {
    if (this.isPulling) throw conflict('已有一个下载正在进行')
    const { path } = this.folders.file(relPath)
    const { link } = this
    const transferHex = newTransferHex()
    const hash = createHash('sha256')
    let sizeBytes = 0
    link.sendJson({ type: 'pull_ready', transferId })
    this.isPulling = true
    try {
      for await (const slice of createReadStream(path, { highWaterMark: READ_BYTES })) {
        await link.drained()
        if (!link.isOpen) break
        for (let at = 0; at < slice.length; at += CHUNK_BYTES)
          link.send(writeFileChunkFrame(transferHex, sizeBytes + at, slice.subarray(at, at + CHUNK_BYTES)))
        hash.update(slice)
        sizeBytes += slice.length
      }
    } finally {
      this.isPulling = false
    }
    return { type: 'pull_done', sizeBytes, sha256: hash.digest('hex') }
  }
}

export const fileService: Service = {
  kind: 'files',
  base: '/kovra/computers/:id/files',
  flag: 'kovra_computer_files',
  allows: mayOperate,
  serve: (app, link, session) => void new FileChannel(app, link, session),
}
