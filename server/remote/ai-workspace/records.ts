import { type OfCompany, ofCompany } from '../../store/tables'

export interface ThreadEntry {
  from: 'person' | 'tool'
  text: string
  /** In the employee's workspace. The page can fetch no other file of it. */
  file?: string
  /** Chosen by the page, which sends an upload again by the other road when one fails. */
  uploadId?: string
}

/** A conversation with an AI tool on an employee's computer. */
export interface AiThreadRecord extends OfCompany {
  employeeId: string
  title: string
  entries: ThreadEntry[]
  /** A person has acted in it, and not yet handed it back. */
  isTakenOver: boolean
}

export const tables = () => ({ aiThreads: ofCompany<AiThreadRecord>() })
