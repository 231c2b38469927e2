import type { Iso } from '@/core/api/common'
import type { Board, BoardCard, BoardColumn, CardComment } from '@/core/api/work/boards'
import type { Project, ProjectWorkspace } from '@/core/api/work/projects'
import type { AiThread, WorkItem, WorkItemStatus, WorkSource } from '@/core/api/work/work-items'
import { type OfCompany, ofCompany } from '../store/tables'

export interface ProjectRecord extends OfCompany, Omit<Project, 'conversationCount'> {
  /** People and employees. While there is none, whoever is in its chats or has its cards is shown. */
  members: { id: string; role: 'member' | 'lead' }[]
  restricted: boolean
  workspace?: ProjectWorkspace
}

export type BoardRecord = OfCompany & Board & { projectId: string | null; columns: BoardColumn[] }

export interface CardRecord extends OfCompany, Omit<BoardCard, 'commentCount' | 'workItemStatus'> {
  boardId: string
  comments: CardComment[]
}

export interface WorkFileRecord {
  key: string
  /** An input was given to it, a source file came with its message, a result is what it delivered. */
  role: 'input' | 'source' | 'result'
  addedBy: string
  addedAt: Iso
  messageId?: string
}

/** Its card, its runs and its approvals name it; it names none of them. */
export interface WorkItemRecord extends OfCompany, Pick<WorkItem, 'title' | 'status' | 'priority' | 'updatedAt'> {
  description: string | null
  /** A person or an employee. */
  ownerId: string | null
  projectId: string | null
  /** A call's also names the conversation that it was held in. */
  source: (Pick<WorkSource, 'type' | 'id'> & { conversationId?: string }) | null
  /** While it is "waiting_input". */
  question: { text: string; askedBy: string; askedAt: Iso; answerVia: 'card' | 'chat'; messageId?: string } | null
  /** While it is "paused". `heldWakes` counts what would have woken its employee meanwhile. */
  paused: { at: Iso; resumesTo: WorkItemStatus; heldWakes?: number } | null
  /** Its employee would be at it, but has no room for it yet. */
  awaitsTurn?: boolean
  /** Somebody has put it back "to start", so its employee doesn't begin it by itself. */
  stopped?: boolean
  files: WorkFileRecord[]
  threads?: AiThread[]
  /**
   * On its employee's computer, from when it lines up for its first run. `otherBytes` are what an example has in there
   * besides the work's files.
   */
  workDir: { employeeId: string; releaseRequested: boolean; otherBytes?: number } | null
  createdBy: string
  createdAt: Iso
  endedAt: Iso | null
}

export const tables = () => ({
  projects: ofCompany<ProjectRecord>(),
  boards: ofCompany<BoardRecord>(),
  cards: ofCompany<CardRecord>(),
  workItems: ofCompany<WorkItemRecord>(),
})
