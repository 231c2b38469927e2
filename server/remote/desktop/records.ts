import type { Iso } from '@/core/api/common'
import type { ComputerUse, DesktopState } from '@/core/api/computers/desktops'
import { type OfCompany, ofCompany } from '../../store/tables'

/** `id` is the workplace's key. One without a row has always been its employee's. */
export interface DesktopRecord extends OfCompany {
  controllerUserId: string | null
  /** The controller's session at the time of taking control. */
  signInId?: string
  epoch: number
  changedAt?: Iso
  lastChange?: DesktopState['lastChange']
  /** A system dialog waits for a person. */
  attention?: boolean
  /** The employee works without its desktop, so there is no recent picture. */
  unused?: boolean
}

/** One turn in which an employee used its computer: counts only, never what was seen or typed. */
interface ComputerTurnRecord extends OfCompany {
  employeeId: string
  at: Iso
  counts: Partial<ComputerUse['totals']>
}

export const tables = () => ({
  desktops: ofCompany<DesktopRecord>(),
  computerTurns: ofCompany<ComputerTurnRecord>(),
})
