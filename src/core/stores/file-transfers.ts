// Files on their way to and from work computers. They outlast the screen that began them, so any screen may show them.
import { onContextChange } from '../session/session'
import { createStore } from '../store'

export interface FileTransfer {
  computerId: string
  fileName: string
  percent: number
}

export const useFileTransfers = createStore<Record<number, FileTransfer>>(() => ({}))

onContextChange(() => useFileTransfers.setState({}, true))
