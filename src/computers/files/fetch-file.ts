// Brings a file from an employee's workspace: over an open channel, else through the relay, sealed to a key pair that
// is made for this one transfer and never leaves the page.
import { computerFilesApi, type FileTransport } from '@/core/api/computers/files'
import { inReadersWords } from '@/core/format/computer-words'
import { translate } from '@/core/i18n'
import {
  createTransferKeyPair,
  decryptFilePart,
  GCM_TAG_BYTES,
  openSealedFileKey,
} from '@/core/rules/computers/file-cipher'
import { sessionHeaders } from '@/core/transport/http'
import { SERVER_ORIGIN } from '@/core/transport/origin'
import { Download } from './download'
import type { DirectFileChannel } from './file-channel'
import { accompany, type OnProgress, progressOf, shareOf, watchTransfer } from './transfer'

interface FetchOptions {
  computerId: string
  agentId?: string
  fileName: string
  relativePath: string
  sizeBytes: number
  scope?: string
  place: string
  /** For an error that brings no text. */
  failure: string
  existingChannel?: DirectFileChannel | null
}

type Fetching = FetchOptions & { onProgress: OnProgress }

interface FetchedFile {
  blob: Blob
  transport: FileTransport
  badge: string
}

export const fetchFileFromComputer = (options: FetchOptions): Promise<FetchedFile> =>
  accompany({ ...options, isDownload: true }, (onProgress) => {
    const watched = { ...options, onProgress }
    return options.existingChannel?.isOpen ? pull(watched, options.existingChannel) : fetchByRelay(watched)
  })

async function pull(options: Fetching, channel: DirectFileChannel): Promise<FetchedFile> {
  const { scope = 'workspace', relativePath: relPath, sizeBytes } = options
  const route = { transport: 'p2p', badge: channel.transportBadge, hint: translate('files.directDownload') } as const
  const report = progressOf(route, sizeBytes, options.onProgress)
  const transferId = `ft-${Date.now().toString(16).padEnd(24, '0')}`

  report('uploading', 10)
  const blob = await channel.pullFile({ transferId, scope, relPath }, (received) =>
    report('uploading', 10 + 89 * shareOf(received, sizeBytes), received),
  )
  report('completed', 100, blob.size, translate('files.downloaded'))
  return { blob, transport: 'p2p', badge: route.badge }
}

async function fetchByRelay(options: Fetching): Promise<FetchedFile> {
  const { computerId, agentId, fileName, relativePath, scope = 'workspace', sizeBytes, onProgress } = options
  const keys = await createTransferKeyPair()
  if (!keys) throw new Error(translate('files.noEncryptedDownload'))
  const { transfer, ...plan } = await computerFilesApi.planTransfer(computerId, {
    agentId,
    plane: 'workspace_tab',
    direction: 'from_computer',
    scope,
    fileName,
    relativePath,
    sizeBytes: Math.max(1, sizeBytes),
    p2pAvailable: false,
    recipientPublicKeyB64: keys.publicKeyB64,
  })
  const { id: transferId, transport } = transfer
  const route = { transport, badge: plan.badge, hint: inReadersWords(plan.hint) }
  progressOf(route, sizeBytes, onProgress)('preparing', 15, 0, translate('files.packing'))

  const staged = await watchTransfer(computerId, transferId, {
    polls: 90,
    everyMs: 700,
    failure: translate('files.packFailed'),
    find: ({ transfer: { sealedDek, ...record }, downloadUrl }) =>
      record.status === 'staged' && downloadUrl && sealedDek ? { ...record, sealedDek, downloadUrl } : undefined,
  })
  if (!staged) throw new Error(translate('files.packTimeout'))

  const report = progressOf(route, staged.sizeBytes ?? sizeBytes, onProgress)
  report('uploading', 55, 0, translate('files.decrypting'))
  const encrypted = await downloadParts(staged.downloadUrl)
  const key = await openSealedFileKey(keys.privateKey, transferId, staged.sealedDek)
  const partSizes = staged.partSizes?.length ? staged.partSizes : [encrypted.size - GCM_TAG_BYTES]
  const download = new Download()
  try {
    for (const [index, size] of partSizes.entries()) {
      const from = download.sizeBytes + index * GCM_TAG_BYTES
      const bytes = await encrypted.slice(from, from + size + GCM_TAG_BYTES).arrayBuffer()
      download.append(await decryptFilePart(key, { transferId, index, isLast: index === partSizes.length - 1 }, bytes))
    }
    const blob = await download.finish({ sha256: staged.sha256 })
    computerFilesApi.confirmDownload(computerId, transferId).catch(() => {})
    report('completed', 100, blob.size)
    return { blob, transport, badge: route.badge }
  } finally {
    download.cancel()
  }
}

/** The token goes only to our own server; "//host/…" would be another. */
async function downloadParts(address: string): Promise<Blob> {
  const isOwn = /^\/(?![/\\])/.test(address)
  const response = await (isOwn ? fetch(SERVER_ORIGIN + address, { headers: sessionHeaders() }) : fetch(address))
  if (!response.ok) throw new Error(translate('files.fetchFailed', { status: response.status }))
  return response.blob()
}
