import type { ApiComputer } from '@/core/api/computers/computers'
import { type OfCompany, ofCompany } from '../store/tables'

export type ComputerRecord = OfCompany & ApiComputer

export const tables = () => ({
  computers: ofCompany<ComputerRecord>(),
})

declare module '../store/tables' {
  interface Tables extends ReturnType<typeof tables> {}
}
