import { registerReferenceChips } from '@/ui/markdown/reference-chips'
import { deferred } from '../deferred'
import { MentionChip, MessageRefChip } from './mention-chips'
import './references.css'

type EntityChips = typeof import('./entity-chips')

const entityChip = (name: keyof EntityChips) =>
  deferred<{ id: string }>(
    async () => (await import('./entity-chips'))[name],
    ({ id }) => id,
  )

registerReferenceChips({
  mention: MentionChip,
  msgref: MessageRefChip,
  document: entityChip('DocumentRefChip'),
  board: entityChip('BoardRefChip'),
  card: entityChip('CardRefChip'),
  calendar: entityChip('CalendarEventRefChip'),
})
