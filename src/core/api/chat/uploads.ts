import { uploadCapabilities, uploadFile } from '../../transport/uploads'
import type { Iso } from '../common'
import { post } from '../request'

export type AttachmentKind = 'img' | 'pdf' | 'file' | 'fig'

export interface Attachment {
  url: string
  name: string
  kind: AttachmentKind
  mime?: string
  /** In bytes. */
  size?: number
  key?: string
  downloadUrl?: string
  meta?: string
}

/** A file that belongs to a record other than a message. */
export interface StoredFile {
  id: string
  name: string
  url: string
  downloadUrl?: string
  mime: string
  size: number
  createdAt: Iso
}

export interface UploadCapabilities {
  /** 0 or absent: no limit. */
  maxBytes?: number
  allowAnySafeFile: boolean
  blockedMimes?: string[]
  /** Lower case, without the dot. */
  blockedExtensions?: string[]
  /** Counts only without `allowAnySafeFile`; empty allows every type. */
  allowedMimes: string[]
  presignSupported: boolean
}

export interface PresignedUpload {
  uploadUrl: string
  publicUrl: string
  key: string
  name: string
  mime: string
  size: number
  kind: AttachmentKind
}

export interface FreshAddress {
  key: string
  url: string
}

export { uploadCapabilities, uploadFile }
export const refreshUploadUrl = (target: string | { url: string; key?: string }) =>
  post<FreshAddress>('/uploads/refresh-url', typeof target === 'string' ? { url: target } : target)
