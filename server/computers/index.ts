import type { Feature } from '../feature'
import { tables } from './records'

export const computers: Feature = {
  tables,
}
