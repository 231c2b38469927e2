import type { Day } from '../common'

/** What a company's contract gives it. A limit of `null` is no limit. */
export interface ContractEntitlement {
  contractRef: string | null
  periodStart: Day
  /** Inclusive. */
  periodEnd: Day
  /** The day of the month on which monthly credits are given. */
  billingAnchorDay: number
  seatsTotal: number
  seatsPlatformModel: number
  /** Employees on computers that the platform hosts. */
  seatsHosted: number | null
  /** The owner included. */
  humanSeats: number | null
  /** `null` is the platform's usual limit. */
  maxUploadBytes: number | null
  /** Only recorded: a suspended or ended contract stops nothing by itself. */
  status: 'active' | 'suspended' | 'ended'
  /** Whoever accepts the company's invitation with this address becomes its owner. */
  pendingOwnerEmail: string | null
}
