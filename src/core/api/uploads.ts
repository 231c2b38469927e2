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
