import { IconCalendar, IconCheckCircle, IconColumns, IconDocument } from '@/ui/icons'

export const ENTITY_ICONS = {
  document: IconDocument,
  board: IconColumns,
  card: IconCheckCircle,
  calendar: IconCalendar,
}
