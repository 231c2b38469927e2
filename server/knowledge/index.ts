import type { Feature } from '../feature'
import { tables } from './records'

export const knowledge: Feature = { tables }
