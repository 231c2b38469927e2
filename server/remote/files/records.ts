import type { Iso } from '@/core/api/common'
import type { FileTransferRecord } from '@/core/api/computers/files'
import { type OfCompany, ofCompany } from '../../store/tables'

export interface TransferRecord extends OfCompany, FileTransferRecord {
  computerId: string
  employeeId: string | null
  userId: string
  direction: 'to_computer' | 'from_computer'
  sizeBytes: number
  createdAt: Iso
  recipientPublicKeyB64?: string
}

export const tables = () => ({
  fileTransfers: ofCompany<TransferRecord>(),
})
