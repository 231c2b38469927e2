// Files on their way to and from work computers. They outlast the screen that began them, so any screen may show them.
import type { FileTransport } from '../api/computers/files'
import { onContextChange } from '../session/session'
import { createStore } from '../store'

export interface TransferRoute {
  transport: FileTransport
  /** In the computer's words. */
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

export interface FileTransfer {
  computerId: string
  fileName: string
  /** Who began it: a chat's draft, or the file manager of a workplace. */
  place: string
  isDownload?: boolean
  /** None until its road is known. */
  progress?: TransferProgress
}

interface FileTransfers {
  running: Record<number, FileTransfer>
  /** Why the last one of each place failed, until another begins there. */
  failures: Record<string, string | undefined>
}

const none = { running: {}, failures: {} }

export const useFileTransfers = createStore<FileTransfers>(() => none)

export const useRunningTransfers = () => Object.values(useFileTransfers(({ running }) => running))

onContextChange(() => useFileTransfers.setState(none))
