/** Every piece that one feature shows of another, with what it is given. `shell/slots.ts` says who draws them. */
export interface Slots {
  // Cards in messages
  ApprovalCard: { approvalId: string }
}
