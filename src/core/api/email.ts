export interface EmailAttachment {
  key: string
  filename: string
  mimeType: string
  sizeBytes: number
}

/** A recipient is a participant id or an address. */
export interface EmailReply {
  body: string
  cc?: string[]
  attachments?: EmailAttachment[]
}

export interface EmailInput extends EmailReply {
  to: string[]
  subject: string
}
