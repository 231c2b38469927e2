// The workspace files of a work computer. A 401 from these operations signs nobody out.
import { inReadersWords } from '../../format/computer-words'
import { translate } from '../../i18n'
import { fieldsOf, nonEmptyText, stringOrEmpty } from '../../rules/values'
import { ApiError, upstreamErrorKey } from '../../transport/api-error'
import { sessionHeaders } from '../../transport/http'
import { API_BASE } from '../../transport/origin'
import type { Done } from '../common'
import { buildQuery, path } from '../request'
import type { CandidatePage, DirectAnswer, RemoteSession, Signalling } from './remote-sessions'

export interface WorkspaceFilesPolicy {
  enabled: boolean
  canBrowseWorkspace: boolean
  browseDeniedCode?: string
  allowSecureRelay: boolean
  maxRelayFileBytes: number
  monthlyRelayUsedBytes: number
  monthlyRelayQuotaBytes: number
}

export interface WorkspaceEntry {
  name: string
  relPath: string
  kind: 'dir' | 'file'
  sizeBytes: number
}

export interface WorkspaceListing {
  subpath: string
  entries: WorkspaceEntry[]
  quotaUsedBytes: number
  quotaLimitBytes: number
  diskFreeBytes: number
}

/** A transfer's file key, readable only by the holder of one X25519 private key. The texts are base64. */
export interface SealedFileKey {
  v: 1
  epk: string
  iv: string
  ct: string
}

export type FileTransport = 'p2p' | 'staging' | 'local'
export type TransferPlane = 'workspace_tab' | 'chat_drop'

export interface FileTransferRecord {
  id: string
  transport: FileTransport
  scope: string
  relativePath: string
  status: 'pending' | 'staged' | 'completed' | 'failed'
  errorMessage?: string
  sealedDek?: SealedFileKey | null
  /** Before encryption. */
  partSizes?: number[]
  sha256?: string
  sizeBytes?: number
}

export interface UploadAddress {
  partNumber: number
  uploadUrl: string
}

export interface TransferPlan {
  transfer: FileTransferRecord
  badge: string
  hint: string
  devicePublicKeyB64?: string
  multipart?: { partSizeBytes: number; parts: UploadAddress[] }
  localUploadUrl?: string
}

export interface TransferState {
  transfer: FileTransferRecord
  downloadUrl?: string
}

/** On whose behalf files move: the employee, and the conversation or work item that they belong to. */
export interface FileContext {
  agentId?: string
  conversationId?: string
  workItemId?: string
}

export type FileAction = 'workspace_browse' | 'chat_drop'

type TransferRequest = FileContext & {
  plane: TransferPlane
  fileName: string
  sizeBytes: number
  p2pAvailable: boolean
} & (
    | { direction: 'to_computer'; targetDir?: string }
    | { direction: 'from_computer'; scope: string; relativePath: string; recipientPublicKeyB64: string }
  )

export interface UploadSummary {
  sha256: string
  sealedDek: SealedFileKey | null
  partSizes: number[]
  parts?: { partNumber: number; etag: string }[]
}

/** A POST when there is a body. */
export async function filesApiRequest<Answer = Done>(address: string, body?: object): Promise<Answer> {
  const response = await fetch(`${API_BASE}/kovra${address}`, {
    headers: { ...sessionHeaders(), ...(body && { 'content-type': 'application/json' }) },
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  })
  const answer = fieldsOf(await response.json().catch(() => null))
  if (response.ok) return answer as Answer
  const code = nonEmptyText(answer.code) ?? undefined
  const key = upstreamErrorKey(code)
  const words = key ? translate(key) : inReadersWords(stringOrEmpty(answer.error))
  throw new ApiError(words || translate('files.requestFailed', { status: response.status }), response.status, code)
}

const at = (computerId: string, rest: string) => path`/computers/${computerId}/files` + rest
const atTransfer = (computerId: string, transferId: string, rest = '') =>
  at(computerId, path`/transfers/${transferId}` + rest)
const atDirect = (computerId: string, sessionId: string) => at(computerId, path`/sessions/${sessionId}/direct`)

export const filesSignalling: Signalling = {
  direct: (computerId, sessionId, ticket, offer, trickle, agentId) =>
    filesApiRequest<DirectAnswer>(atDirect(computerId, sessionId), { ticket, offer, trickle, agentId }),
  sendCandidates: (computerId, sessionId, candidates, done) =>
    filesApiRequest(`${atDirect(computerId, sessionId)}/candidates`, {
      candidates: candidates.map(({ candidate, sdpMid, sdpMLineIndex }) => ({ candidate, sdpMid, sdpMLineIndex })),
      done,
    }),
  readCandidates: (computerId, sessionId, after, wait) =>
    filesApiRequest<CandidatePage>(`${atDirect(computerId, sessionId)}/candidates${buildQuery({ after, wait })}`),
}

export const computerFilesApi = {
  getComputerFilesPolicy: (computerId: string, context: FileContext) =>
    filesApiRequest<WorkspaceFilesPolicy>(at(computerId, `/policy${buildQuery({ ...context })}`)),
  listComputerFiles: (computerId: string, subpath: string, agentId?: string) =>
    filesApiRequest<WorkspaceListing>(at(computerId, `/entries${buildQuery({ agentId, subpath })}`)),
  createComputerFolder: (computerId: string, subpath: string, agentId?: string) =>
    filesApiRequest<{ relPath: string }>(at(computerId, '/mkdir'), { agentId, subpath }),
  deleteComputerEntry: (computerId: string, subpath: string, agentId?: string) =>
    filesApiRequest<{ relPath: string }>(at(computerId, '/delete'), { agentId, subpath }),
  fileSession: (computerId: string, request: FileContext & { action: FileAction }) =>
    filesApiRequest<RemoteSession>(at(computerId, '/sessions'), request),

  planTransfer: (computerId: string, request: TransferRequest) =>
    filesApiRequest<TransferPlan>(at(computerId, '/transfers'), request),
  transfer: (computerId: string, transferId: string) =>
    filesApiRequest<TransferState>(atTransfer(computerId, transferId)),
  uploadAddresses: (computerId: string, transferId: string, partNumbers: number[]) =>
    filesApiRequest<{ parts?: UploadAddress[] }>(atTransfer(computerId, transferId, '/parts'), { partNumbers }),
  completeUpload: (computerId: string, transferId: string, summary: UploadSummary) =>
    filesApiRequest(atTransfer(computerId, transferId, '/complete'), summary),
  completePush: (computerId: string, transferId: string, result: { sha256: string; relativePath: string }) =>
    filesApiRequest(atTransfer(computerId, transferId, '/p2p-complete'), result),
  confirmDownload: (computerId: string, transferId: string) =>
    filesApiRequest(atTransfer(computerId, transferId, '/downloaded'), {}),
}
