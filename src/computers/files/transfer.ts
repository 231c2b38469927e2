// What sending and fetching a file have in common.
import { computerFilesApi, type TransferState } from '@/core/api/computers/files'
import { holdPageDuring } from '@/core/device/unsaved'
import { errorMessage } from '@/core/errors'
import { formatByteSize } from '@/core/format/bytes'
import { inReadersWords } from '@/core/format/computer-words'
import { translate } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import { rememberContext } from '@/core/session/session'
import {
  type FileTransfer,
  type TransferProgress,
  type TransferRoute,
  useFileTransfers,
} from '@/core/stores/file-transfers'
import { useStatusToast } from '@/core/stores/status-toast'
import { wait } from '@/core/wait'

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
export function progressOf(route: TransferRoute, totalBytes: number, onProgress: OnProgress) {
  let last = ''
  return (phase: TransferProgress['phase'], percent: number, transferredBytes = 0, hint = route.hint) => {
    const step = `${phase} ${Math.round(percent)}`
    if (step !== last) onProgress({ ...route, hint, phase, percent: Math.round(percent), transferredBytes, totalBytes })
    last = step
  }
}

export const shareOf = (bytes: number, totalBytes: number) => Math.min(1, bytes / Math.max(1, totalBytes))

/** The places whose screen is in sight. Whoever has left one is told of its transfers in the status line. */
export const placesInSight = new Set<string>()

export function forgetFailure(place: string): void {
  useFileTransfers.setState(({ failures }) => ({ failures: { ...failures, [place]: undefined } }))
}

/** Its text, where the platform gives one, tells a person nothing. */
const isCipherFailure = (error: unknown) => error instanceof DOMException && error.name === 'OperationError'

let lastNumber = 0

/**
 * Until it has ended, a transfer holds the page and is shown wherever the person goes. It ends with the person and the
 * company, or its file would show to whoever comes next. `failure` is for an error that brings no text.
 */
export async function accompany<Result>(
  { computerId, fileName, place, isDownload, failure }: FileTransfer & { failure: string },
  move: (onProgress: OnProgress) => Promise<Result>,
): Promise<Result> {
  const number = ++lastNumber
  const isSameContext = rememberContext()
  function show(progress?: TransferProgress) {
    const transfer = { computerId, fileName, place, isDownload, progress }
    useFileTransfers.setState(({ running }) => ({ running: { ...running, [number]: transfer } }))
  }
  forgetFailure(place)
  show()
  try {
    return await holdPageDuring(
      move((progress) => {
        if (!isSameContext()) throw new Error(translate('files.interrupted'))
        show(progress)
      }),
    )
  } catch (error) {
    const reason = (!isCipherFailure(error) && errorMessage(error)) || failure
    if (isSameContext()) {
      useFileTransfers.setState(({ failures }) => ({ failures: { ...failures, [place]: reason } }))
      if (!placesInSight.has(place)) useStatusToast.getState().show(dotted(...new Set([failure, reason])))
    }
    throw error
  } finally {
    useFileTransfers.setState(({ running: { [number]: _ended, ...running } }) => ({ running }))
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

/** Tells the conversation where a file has landed. Its readers' languages differ, so its words never do. */
export function fileTransferCardText(result: TransferResult, agentName?: string): string {
  const { fileName, sizeBytes, badge, relativePath, status, encrypted, sha256 } = result
  const place = agentName ? `「${agentName}」的工作电脑` : '工作电脑'
  const waiting = `已通过安全中转${encrypted ? '加密' : ''}暂存，送达后可用`
  return [
    `[工作区文件] ${fileName}（${formatByteSize(sizeBytes)} · ${badge}）`,
    `路径：\`${relativePath}\`（${place} · ${status === 'completed' ? '已送达工作区' : waiting}）`,
    `校验：\`sha256:${sha256.slice(0, 16)}…\``,
  ].join('\n')
}
