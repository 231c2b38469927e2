import type { Board, BoardCard, BoardColumn, CardComment } from '@/core/api/work/boards'
import type { Project } from '@/core/api/work/projects'
import type { WorkItemStatus } from '@/core/api/work/work-items'
import { type OfCompany, ofCompany } from '../store/tables'

export type ProjectRecord = OfCompany & Omit<Project, 'conversationCount'>

export type BoardRecord = OfCompany & Board & { projectId: string | null; columns: BoardColumn[] }

export interface CardRecord extends OfCompany, Omit<BoardCard, 'commentCount'> {
  boardId: string
  workItemStatus: WorkItemStatus | null
  comments: CardComment[]
}

export const tables = () => ({
  projects: ofCompany<ProjectRecord>(),
  boards: ofCompany<BoardRecord>(),
  cards: ofCompany<CardRecord>(),
})

declare module '../store/tables' {
  interface Tables extends ReturnType<typeof tables> {}
}
