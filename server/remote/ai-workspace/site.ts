// The AI workspace's own web site. The same handlers answer through the server and over the direct channel.
//
// 1. It has the client's origin, so a workspace file is never served as a page or a script.
// 2. A view session only reads, and no session reads a file that no thread names.
import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { extname, posix } from 'node:path'
import type { RemoteMode } from '@/core/api/computers/remote-sessions'
import { WORKSPACE_INBOX_DIR } from '@/core/rules/computers/file-frames'
import { P2P_MAX_FRAME_BYTES } from '@/core/rules/computers/p2p-frames'
import { lookUp } from '@/core/rules/values'
import type { App } from '../../app'
import { contentPolicy } from '../../http/content-policy'
import { memberOf } from '../../http/membership'
import { forbidden, found, invalid, Refusal } from '../../http/refusal'
import { controllerOf } from '../desktop/control'
import { Folders, failureText } from '../files/folders'
import type { Link } from '../link'
import { keepAlive, type Session } from '../sessions'
import { rightAt, type Workplace } from '../workplace'
import type { AiThreadRecord } from './records'

export interface Opening {
  uiTokenHash: string
  threadId: string | null
}

interface SiteRequest {
  road: Link['road']
  method: string
  resource: string
  query(name: string): string | null | undefined
  body: Uint8Array
}

interface SiteAnswer {
  status: number
  headers: Record<string, string>
  body: Buffer
}

const PICTURES = { '.jpg': 'image/jpeg', '.jpeg': 'image/jpeg', '.png': 'image/png', '.webp': 'image/webp' }

type Content = [type: string, body: Buffer]

export const pageFile = (name: string) => readFileSync(new URL(`page/${name}`, import.meta.url))
const json = (value: object): Content => ['application/json', Buffer.from(JSON.stringify(value))]
const pictureType = (file = '') => lookUp(PICTURES, extname(file).toLowerCase())

export const threadsAt = ({ db }: App, { computer, employee }: Workplace) =>
  db.aiThreads.by('company', computer.companyId).filter(({ employeeId }) => employeeId === employee?.id)

function toPage({ id, title, isTakenOver, entries }: AiThreadRecord) {
  const shown = entries.map(({ from, text, file }) => ({
    from,
    text,
    file: file && { name: posix.basename(file), isPicture: Boolean(pictureType(file)) },
  }))
  return { id, title, isTakenOver, entries: shown }
}

function readAttachment(folders: Folders, file: string): Content {
  const { path, sizeBytes } = folders.file(file)
  if (sizeBytes > P2P_MAX_FRAME_BYTES - 1024) throw new Refusal(413, '文件太大，请在「工作区文件」中下载')
  return [pictureType(file) ?? 'application/octet-stream', readFileSync(path)]
}

function attach(app: App, folders: Folders, thread: AiThreadRecord, { query, body }: SiteRequest): Content {
  const [name, uploadId] = [posix.basename(query('name') ?? ''), query('id')]
  if (!name || name === '.' || !uploadId) throw invalid('文件名无效')
  if (thread.entries.some((entry) => entry.uploadId === uploadId)) return json({})
  const arrival = folders.receive(`${WORKSPACE_INBOX_DIR}/${name}`, body.length)
  try {
    arrival.write(0, body)
    const file = arrival.commit(createHash('sha256').update(body).digest('hex'))
    const entries = [...thread.entries, { from: 'person', text: '', file, uploadId } as const]
    app.store.write(() => app.db.aiThreads.update(thread, { entries, isTakenOver: true }))
    return json({})
  } finally {
    arrival.discard()
  }
}

/** While a colleague controls the computer, only an administrator may still act. */
function modeNow(app: App, { workplace, mode, userId }: Session<Opening>): RemoteMode {
  if ((controllerOf(app, workplace) ?? userId) === userId) return mode
  const member = memberOf(app, workplace.computer.companyId, userId)
  return member && rightAt(app, member, workplace)?.mode === 'admin' ? mode : 'view'
}

function contentFor(app: App, session: Session<Opening>, request: SiteRequest): Content {
  const { workplace, detail } = session
  const mode = modeNow(app, session)
  const { method, resource, query } = request
  const isReading = method === 'GET' || method === 'HEAD'
  if (!isReading && mode === 'view') throw forbidden('只读观看模式下不能操作')
  const threads = threadsAt(app, workplace)
  const thread = () =>
    found(
      threads.find(({ id }) => id === query('thread')),
      'Thread',
    )

  if (isReading && resource === 'index.html') return ['text/html; charset=utf-8', pageFile(resource)]
  if (isReading && resource === 'threads') return json({ mode, opened: detail.threadId, threads: threads.map(toPage) })
  if (isReading && resource === 'file')
    return readAttachment(new Folders(app, workplace), found(thread().entries[Number(query('entry'))]?.file, 'File'))
  found(method === 'POST' && resource === 'upload', 'Page')
  return attach(app, new Folders(app, workplace), thread(), request)
}

export function answerSite(app: App, session: Session<Opening>, request: SiteRequest): SiteAnswer {
  keepAlive(session)
  const answer = (status: number, [type, body]: Content) => ({
    status,
    body,
    headers: {
      'content-type': type,
      'content-security-policy': contentPolicy([]),
      'x-content-type-options': 'nosniff',
      'referrer-policy': 'no-referrer',
      'cache-control': 'no-store',
      'x-road': request.road,
    },
  })
  try {
    return answer(200, contentFor(app, session, request))
  } catch (error) {
    return answer(error instanceof Refusal ? error.status : 500, json({ error: failureText(app, error) }))
  }
}
