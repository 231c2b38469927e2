import type { Iso } from '@/core/api/common'
import type { FileTransferRecord } from '@/core/api/computers/files'
import { Table } from '../../store/table'
import type { OfCompany } from '../../store/tables'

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
  fileTransfers: new Table<TransferRecord, 'company' | 'status'>({
    company: (transfer) => transfer.companyId,
    status: (transfer) => transfer.status,
  }),
})

declare module '../../store/tables' {
  interface Tables extends ReturnType<typeof tables> {}
}
