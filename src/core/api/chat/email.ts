import { fetchEmailHtml } from '../../transport/http'
import { path, postOnce } from '../request'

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

export const sendEmail = (email: EmailInput) => postOnce<SentEmail>('/email/send', email)
export const replyEmail = (emailId: string, reply: EmailReply) =>
  postOnce<SentEmail>(path`/email/reply/${emailId}`, reply)
export { fetchEmailHtml }
