// The server's side of a transfer: it chooses the route, and holds the encrypted parts of one that takes the relay.
import { createReadStream, statSync } from 'node:fs'
import { posix } from 'node:path'
import { Readable } from 'node:stream'
import type { FileTransferRecord, TransferPlan, TransferState, UploadAddress } from '@/core/api/computers/files'
import { GCM_TAG_BYTES, MAX_UPLOAD_ADDRESSES, partSizesOf, RELAY_PART_BYTES } from '@/core/rules/computers/file-cipher'
import { RELAY_BADGE, WORKSPACE_INBOX_DIR } from '@/core/rules/computers/file-frames'
import { conflict, forbidden, found, invalid, Refusal } from '../../http/refusal'
import { type Call, inCompany, type OpenCall, open } from '../../http/route'
import { newId } from '../../ids'
import { now } from '../../time'
import { requireOnline, type Workplace } from '../workplace'
import { cleanPath } from '../workspace'
import { devicePublicKey, eraseParts, partPath, runErrands, storePart } from './courier'
import { Folders } from './folders'
import { browsedWorkplace, droppedOnWorkplace, policyAt, requireStillAllowed } from './policy'
import type { TransferRecord } from './records'

const TRANSFERS = '/kovra/computers/:id/files/transfers'
const TRANSFER = `${TRANSFERS}/:transferId`

/** A smaller file goes to the server itself in one request. */
const STAGING_FROM_BYTES = 4 * 2 ** 20

function toApiTransfer(transfer: TransferRecord): FileTransferRecord {
  const { id, transport, scope, relativePath, status, errorMessage, sealedDek, partSizes, sha256, sizeBytes } = transfer
  return { id, transport, scope, relativePath, status, errorMessage, sealedDek, partSizes, sha256, sizeBytes }
}

const contentUrl = ({ computerId, id }: TransferRecord) =>
  `/api/kovra/computers/${computerId}/files/transfers/${id}/content`
const partCountOf = ({ sizeBytes }: TransferRecord) => partSizesOf(sizeBytes).length

function ownTransfer(call: Call): TransferRecord {
  const transfer = call.db.fileTransfers.get(call.param('transferId'))
  const isOwn = transfer?.companyId === call.company.id && transfer.userId === call.user.id
  const own = found(isOwn && transfer.computerId === call.param('id') && transfer, 'Transfer')
  requireStillAllowed(call, own)
  return own
}

function pendingUpload(transfer: TransferRecord, ...transports: TransferRecord['transport'][]): TransferRecord {
  const { direction, status, transport } = transfer
  if (direction !== 'to_computer' || status !== 'pending' || !transports.includes(transport))
    throw conflict('此传输不再接收上传')
  return transfer
}

const isReadyForDownload = ({ direction, status }: TransferRecord) =>
  direction === 'from_computer' && status === 'staged'

function uploadAddress({ vault, origin }: Call, { id }: TransferRecord, partNumber: number): UploadAddress {
  const { search } = new URL(vault.uploadAddress(`${id}-${partNumber}`), origin)
  return { partNumber, uploadUrl: `${origin}/api/kovra/relay/parts/${id}/${partNumber}${search}` }
}

function requireRelay(call: Call, workplace: Workplace, sizeBytes: number): void {
  const policy = policyAt(call, workplace)
  if (!policy.allowSecureRelay) throw conflict('当前企业策略仅允许直连传输')
  if (sizeBytes > policy.maxRelayFileBytes) throw new Refusal(413, '文件超出安全中转单文件上限')
  if (policy.monthlyRelayUsedBytes + sizeBytes > policy.monthlyRelayQuotaBytes) throw conflict('本月安全中转额度已用完')
}

type Terms = Pick<TransferRecord, 'direction' | 'transport' | 'relativePath' | 'sizeBytes' | 'recipientPublicKeyB64'>

function register(call: Call, workplace: Workplace, terms: Terms): [TransferRecord, TransferPlan] {
  const isDirect = terms.transport === 'p2p'
  if (!isDirect) requireRelay(call, workplace, terms.sizeBytes)
  const transfer = call.db.fileTransfers.put({
    id: newId('ft-'),
    companyId: call.company.id,
    computerId: workplace.computer.id,
    employeeId: workplace.employee?.id ?? null,
    userId: call.user.id,
    scope: 'workspace',
    status: 'pending',
    createdAt: now(),
    ...terms,
  })
  const words = isDirect
    ? { badge: '点对点直连', hint: '文件直接送达员工电脑，不经过云端' }
    : { badge: RELAY_BADGE, hint: '文件加密暂存，送达后自动清除' }
  return [transfer, { transfer: toApiTransfer(transfer), ...words }]
}

function planUpload(call: Call): TransferPlan {
  const { body } = call
  const isDrop = body.oneOf('plane', ['workspace_tab', 'chat_drop']) === 'chat_drop'
  const workplace = isDrop ? droppedOnWorkplace(call) : browsedWorkplace(call)
  const fileName = body.rawText('fileName', 255)
  const sizeBytes = Math.floor(body.number('sizeBytes', 0, Number.MAX_SAFE_INTEGER))
  if (!fileName || posix.basename(cleanPath(fileName)) !== fileName) throw invalid('文件名无效')
  const targetDir = (!isDrop && cleanPath(body.rawText('targetDir'))) || WORKSPACE_INBOX_DIR
  const folders = new Folders(call, workplace)
  folders.requireRoom(sizeBytes)

  const transport = body.flag('p2pAvailable', false) ? 'p2p' : sizeBytes < STAGING_FROM_BYTES ? 'local' : 'staging'
  const relativePath = folders.freePath(`${targetDir}/${fileName}`)
  const [transfer, plan] = register(call, workplace, { direction: 'to_computer', transport, relativePath, sizeBytes })
  if (transport === 'p2p') return plan
  plan.devicePublicKeyB64 = devicePublicKey(call, transfer.computerId)
  if (transport === 'local') return { ...plan, localUploadUrl: contentUrl(transfer) }
  return { ...plan, multipart: { partSizeBytes: RELAY_PART_BYTES, parts: [uploadAddress(call, transfer, 1)] } }
}

function planDownload(call: Call): TransferPlan {
  const workplace = browsedWorkplace(call)
  requireOnline(workplace)
  call.body.oneOf('scope', ['workspace'])
  const relativePath = cleanPath(call.body.rawText('relativePath'))
  const [, plan] = register(call, workplace, {
    direction: 'from_computer',
    transport: 'staging',
    relativePath,
    sizeBytes: new Folders(call, workplace).file(relativePath).sizeBytes,
    recipientPublicKeyB64: call.body.text('recipientPublicKeyB64', 44),
  })
  runErrandsSoon(call)
  return plan
}

const runErrandsSoon = (call: Call) => call.timers.after(0, () => runErrands(call))

async function takePart(call: OpenCall, transfer: TransferRecord, partNumber: number): Promise<Response> {
  const size = partSizesOf(transfer.sizeBytes)[partNumber - 1]
  if (size === undefined || call.bytes.length > size + GCM_TAG_BYTES)
    throw invalid('This is not the part that was announced')
  await storePart(call, transfer.id, partNumber, call.bytes)
  return Response.json({}, { headers: { etag: `"${transfer.id}-${partNumber}"` } })
}

export const transferRoutes = [
  inCompany(`POST ${TRANSFERS}`, (call): TransferPlan => {
    const direction = call.body.oneOf('direction', ['to_computer', 'from_computer'])
    return direction === 'to_computer' ? planUpload(call) : planDownload(call)
  }),

  inCompany(`GET ${TRANSFER}`, (call): TransferState => {
    const transfer = ownTransfer(call)
    return {
      transfer: toApiTransfer(transfer),
      downloadUrl: isReadyForDownload(transfer) ? contentUrl(transfer) : undefined,
    }
  }),

  inCompany(`POST ${TRANSFER}/parts`, (call): { parts: UploadAddress[] } => {
    const transfer = pendingUpload(ownTransfer(call), 'staging')
    const numbers = call.body.list('partNumbers').map(Number)
    const isPart = (number: number) => Number.isInteger(number) && number >= 1 && number <= partCountOf(transfer)
    if (numbers.length > MAX_UPLOAD_ADDRESSES || !numbers.every(isPart))
      throw invalid('partNumbers are not of this file')
    return { parts: numbers.map((number) => uploadAddress(call, transfer, number)) }
  }),

  // As an object store would: the address's signature is the right.
  open.waiting('PUT /kovra/relay/parts/:transferId/:partNumber', async (call) => {
    const [transferId, partNumber] = [call.param('transferId'), Number(call.param('partNumber'))]
    const signed = { until: call.query('until') ?? '', signature: call.query('signature') ?? '' }
    if (!call.vault.allows('PUT', `${transferId}-${partNumber}`, signed))
      throw forbidden('This address is not valid, or has ended')
    return takePart(
      call,
      pendingUpload(found(call.db.fileTransfers.get(transferId), 'Transfer'), 'staging'),
      partNumber,
    )
  }),

  inCompany.waiting(`PUT ${TRANSFER}/content`, async (call) =>
    takePart(call, pendingUpload(ownTransfer(call), 'local'), 1),
  ),

  inCompany(`POST ${TRANSFER}/complete`, (call) => {
    const transfer = pendingUpload(ownTransfer(call), 'staging', 'local')
    const sealed = call.body.object('sealedDek')
    const partSizes = partSizesOf(transfer.sizeBytes)
    const storedSize = (index: number) =>
      statSync(partPath(call, transfer.id, index + 1), { throwIfNoEntry: false })?.size
    if (partSizes.some((size, index) => storedSize(index) !== size + (sealed ? GCM_TAG_BYTES : 0)))
      throw conflict('文件尚未上传完整')
    call.db.fileTransfers.update(transfer, {
      status: 'staged',
      sha256: call.body.text('sha256', 64),
      sealedDek: sealed && { v: 1, epk: sealed.text('epk', 44), iv: sealed.text('iv', 16), ct: sealed.text('ct', 76) },
      partSizes,
    })
    runErrandsSoon(call)
  }),

  inCompany(`POST ${TRANSFER}/p2p-complete`, (call) => {
    const transfer = pendingUpload(ownTransfer(call), 'p2p')
    const landed = { sha256: call.body.text('sha256', 64), relativePath: cleanPath(call.body.rawText('relativePath')) }
    call.db.fileTransfers.update(transfer, { status: 'completed', ...landed })
  }),

  inCompany(`GET ${TRANSFER}/content`, (call) => {
    const transfer = ownTransfer(call)
    found(isReadyForDownload(transfer), 'File')
    async function* parts() {
      for (let number = 1; number <= partCountOf(transfer); number++)
        yield* createReadStream(partPath(call, transfer.id, number), { highWaterMark: 2 ** 20 })
    }
    const headers = { 'content-type': 'application/octet-stream', 'cache-control': 'no-store' }
    return new Response(Readable.toWeb(Readable.from(parts(), { objectMode: false })) as ReadableStream, { headers })
  }),

  inCompany(`POST ${TRANSFER}/downloaded`, (call) => {
    const transfer = ownTransfer(call)
    if (!isReadyForDownload(transfer)) return
    call.db.fileTransfers.update(transfer, { status: 'completed' })
    call.store.afterSave(() => eraseParts(call, transfer.id))
  }),
]
