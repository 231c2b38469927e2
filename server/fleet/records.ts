import type { Iso } from '@/core/api/common'
import type { ConflictChoices } from '@/core/api/platform/employees'
import type { SkillPackMount } from '@/core/api/platform/templates'
import { ofEmployee } from '../employees/records'
import { type OfCompany, ofCompany } from '../store/tables'

export type MountRecord = OfCompany & SkillPackMount & { employeeId: string }

/** A preview that may still be confirmed; `id` is the hash of its token. */
interface PreviewRecord extends OfCompany {
  /** Of the change, and of all that it was computed from. */
  fingerprint: string
  choices: ConflictChoices
  expiresAt: Iso
}

export const tables = () => ({
  skillPackMounts: ofEmployee<MountRecord>(),
  changePreviews: ofCompany<PreviewRecord>(),
})
