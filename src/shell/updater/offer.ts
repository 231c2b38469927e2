import type { UpdateStatus } from '@/core/device/bridge'
import { formatTransferSize } from '@/core/format/bytes'

export const hasOffer = ({ status }: UpdateStatus) =>
  status === 'update-available' || status === 'downloading' || status === 'update-downloaded'

export const progressText = ({ percent = 0, transferred = 0, total = 0 }: UpdateStatus) =>
  `${percent.toFixed(0)}% · ${formatTransferSize(transferred)} / ${formatTransferSize(total)}`
