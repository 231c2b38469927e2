import type { UpdateStatus } from '@/core/device/bridge'
import { formatTransferSize } from '@/core/format/bytes'

export const hasOffer = ({ status }: UpdateStatus) =>
  status === 'update-available' || status === 'downloading' || status === 'update-downloaded'

export const progressText = ({ percent, transferred, total }: UpdateStatus) =>
  `${(percent ?? 0).toFixed(0)}% · ${formatTransferSize(transferred ?? 0)} / ${formatTransferSize(total ?? 0)}`
