import type { Message } from './message'

export type DeliveryOutcome = 'sent' | 'failed' | 'unconfirmed'

export function logDelivery(
  { clientId }: Message,
  status: DeliveryOutcome,
  facts: { via: 'http' | 'ws'; messageId?: string; httpStatus?: number },
): void {
  const phase = `client.${status === 'sent' ? 'confirmed' : status}`
  console.info('[message-delivery]', { phase, status, clientId, ...facts })
}
