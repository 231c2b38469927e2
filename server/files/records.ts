import { Table } from '../store/table'
import type { SampleName } from './samples/samples'

/** `id` is the key, which the server makes, and the only thing that ever becomes a path. */
export interface FileRecord {
  id: string
  /** None for a person's picture, which all their companies show. */
  companyId: string | null
  ownerId: string
  name: string
  mime: string
  size: number
  /** False between the signing of an upload and the arrival of its bytes. */
  stored: boolean
  sample?: SampleName
}

export const tables = () => ({
  files: new Table<FileRecord>(),
})
