import { fetchEmailHtml } from '../../transport/http'
import { path, post } from '../request'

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

export interface SentEmail {
  conversationId: string
}

export const emailApi = {
  sendEmail: (email: EmailInput) => post<SentEmail>('/email/send', email),
  replyEmail: (emailId: string, reply: EmailReply) => post<SentEmail>(path`/email/reply/${emailId}`, reply),
  fetchEmailHtml,
}
