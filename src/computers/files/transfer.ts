// What sending and fetching a file have in common.
import { computerFilesApi, type FileTransport, type TransferState } from '@/core/api/computers/files'
import { holdPageDuring } from '@/core/device/unsaved'
import { formatByteSize } from '@/core/format/bytes'
import { inReadersWords } from '@/core/format/computer-words'
import { translate } from '@/core/i18n'
import { rememberContext } from '@/core/session/session'
import { type FileTransfer, useFileTransfers } from '@/core/stores/file-transfers'
import { wait } from '@/core/wait'

interface TransferRoute {
  transport: FileTransport
  badge: string
  hint: string
}

export interface TransferProgress extends TransferRoute {
  /** A download is "uploading" too while its bytes come in. */
  phase: 'preparing' | 'uploading' | 'delivering' | 'completed'
  transferredBytes: number
  totalBytes: number
  percent: number
}

export interface TransferResult extends TransferRoute {
  transferId: string
  fileName: string
  relativePath: string
  sizeBytes: number
  sha256: string
  /** "staged": it waits on the server until the computer takes it. */
  status: 'completed' | 'staged'
  encrypted: boolean
}

export type OnProgress = (progress: TransferProgress) => void

/** A large file has thousands of chunks; the listener hears only of those that change the percentage. */
export function progressOf(route: TransferRoute, totalBytes: number, onProgress: OnProgress | undefined) {
  let last = ''
  return (phase: TransferProgress['phase'], percent: number, transferredBytes = 0, hint = route.hint) => {
    const step = `${phase} ${Math.round(percent)}`
    if (step !== last)
      onProgress?.({ ...route, hint, phase, percent: Math.round(percent), transferredBytes, totalBytes })
    last = step
  }
}

export const shareOf = (bytes: number, totalBytes: number) => Math.min(1, bytes / Math.max(1, totalBytes))

let lastNumber = 0

/**
 * Until it has ended, a transfer holds the page and is shown wherever the person goes. It ends with the person and the
 * company, or its file would show to whoever comes next.
 */
export async function accompany<Result>(
  { computerId, fileName }: Omit<FileTransfer, 'percent'>,
  onProgress: OnProgress | undefined,
  move: (onProgress: OnProgress) => Promise<Result>,
): Promise<Result> {
  const number = ++lastNumber
  const isSameContext = rememberContext()
  const show = (percent: number) => useFileTransfers.setState({ [number]: { computerId, fileName, percent } })
  show(0)
  try {
    return await holdPageDuring(
      move((progress) => {
        if (!isSameContext()) throw new Error(translate('files.interrupted'))
        show(progress.percent)
        onProgress?.(progress)
      }),
    )
  } finally {
    useFileTransfers.setState(({ [number]: _ended, ...others }) => others, true)
  }
}

interface Watch<Found> {
  polls: number
  everyMs: number
  /** For a computer that fails without saying why. */
  failure: string
  find(state: TransferState): Found | undefined
}

/** Asks for the transfer until `find` finds something in it. Nothing when the polls have run out. */
export async function watchTransfer<Found>(computerId: string, transferId: string, watch: Watch<Found>) {
  for (let poll = 0; poll < watch.polls; poll++) {
    await wait(watch.everyMs)
    const state = await computerFilesApi.transfer(computerId, transferId)
    if (state.transfer.status === 'failed')
      throw new Error(inReadersWords(state.transfer.errorMessage ?? '') || watch.failure)
    const found = watch.find(state)
    if (found) return found
  }
  return undefined
}

/** Tells the conversation, and the employee in it, where a file has landed. */
export function fileTransferCardText(result: TransferResult, agentName?: string): string {
  const { fileName, sizeBytes, badge, relativePath, status, encrypted, sha256 } = result
  const place = agentName ? translate('files.card.placeOf', { name: agentName }) : translate('files.card.place')
  const waiting = encrypted ? 'files.card.stagedEncrypted' : 'files.card.staged'
  const state = translate(status === 'completed' ? 'files.card.delivered' : waiting)
  return [
    translate('files.card.file', { name: fileName, size: formatByteSize(sizeBytes), badge }),
    translate('files.card.path', { path: relativePath, place, state }),
    translate('files.card.hash', { hash: sha256.slice(0, 16) }),
  ].join('\n')
}
