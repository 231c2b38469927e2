import type {
  PhoneBoard,
  PhoneCallRecord,
  PhoneDriver,
  PhoneGrant,
  PhoneNumberEntry,
  PhonePolicy,
  PhoneSettings,
} from '@/core/api/channels/phone'
import { type OfCompany, ofCompany } from '../store/tables'

/** What a board reports through its computer, for as long as that is online. `id` is the board's own hash. */
export interface BoardRecord
  extends OfCompany,
    Pick<PhoneBoard, 'computerId' | 'hardwareModel' | 'compatible' | 'hfpConnected' | 'usbConnected'> {
  /** The phone that it is paired with. */
  phone: { id: string; os: 'ios' | 'android'; version: string; locked?: boolean } | null
}

/** A board that is bound to one phone. */
export interface PhoneDeviceRecord extends OfCompany {
  boardId: string
  phoneId: string
  label: string
  lineLast4?: string
  carrier?: string
  grant: PhoneGrant | null
  driver: PhoneDriver
  clipboardClear: boolean
}

/** `number` is masked. What it cost stands in the ledger, at `usageId`. */
export type PhoneCallRow = OfCompany & Omit<PhoneCallRecord, 'agentName' | 'credits'> & { usageId?: string }

export const tables = () => ({
  phoneBoards: ofCompany<BoardRecord>(),
  phoneDevices: ofCompany<PhoneDeviceRecord>(),
  phoneCalls: ofCompany<PhoneCallRow>(),
  phoneNumbers: ofCompany<OfCompany & PhoneNumberEntry>(),
  /** `id` is the company's. */
  phoneSettings: ofCompany<OfCompany & PhonePolicy & Pick<PhoneSettings, 'commitment'>>(),
})
