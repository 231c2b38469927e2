import { get, path, put } from '../request'
import type { DocumentEditors, DocumentPermissions, DocumentProject } from './documents'

export const documentPermissions = (id: string) => get<DocumentPermissions>(path`/kovra/documents/${id}/permissions`)
export const setDocumentPermissions = (id: string, permissions: DocumentEditors | { mode: null }) =>
  put(path`/kovra/documents/${id}/permissions`, permissions)
export const documentProject = (id: string) => get<DocumentProject>(path`/kovra/documents/${id}/project`)
export const setDocumentProject = (id: string, projectId: string | null) =>
  put(path`/kovra/documents/${id}/project`, { projectId })
