import type * as Api from '@/core/api/platform/test-cleanup'
import { path } from '@/core/api/request'
import { get, post } from './request'

export const TestCleanupApi = {
  setup: (companyId: string) => get<Api.TestCleanupSetup>(path`/kovra/test-cleanup?companyId=${companyId}`),
  register: (scope: Api.TestScope, confirmation: string) =>
    post('/kovra/test-cleanup/projects', { scope, confirmation }),
  candidates: (projectId: string) => get<Api.TestCleanupCandidates>(path`/kovra/test-cleanup/projects/${projectId}`),
  preview: (projectId: string, selection: Api.TestCleanupSelection) =>
    post<Api.TestCleanupPreviewResult>(path`/kovra/test-cleanup/projects/${projectId}/preview`, selection),
  backup: (token: string) => get(path`/kovra/test-cleanup/previews/${token}/backup`),
  apply: (token: string, confirmation: string) =>
    post<Api.TestCleanupApplyResult>(path`/kovra/test-cleanup/previews/${token}/apply`, { confirmation }),
}
