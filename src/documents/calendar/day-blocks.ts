// Where the events of one day stand in its column: by the clock on the wall, as the grid's hours are.
import { type CalendarOccurrence, occurrenceEnd } from '@/core/rules/calendar/occurrences'
import { clamp } from '@/core/rules/values'
import { addDays, DAY_MINUTES, DEFAULT_MINUTES } from './days'

const SHORTEST_MINUTES = 30

const minuteOfDay = (time: Date) => time.getHours() * 60 + time.getMinutes()

/** Cut at midnight, and never so short that no line has room. */
function blockMinutes(each: CalendarOccurrence): { start: number; length: number } {
  const start = Math.min(minuteOfDay(each.occurrence), DAY_MINUTES - SHORTEST_MINUTES)
  const end = occurrenceEnd(each)
  const endsLater = end && end >= addDays(each.occurrence, 1)
  const length = end ? (endsLater ? DAY_MINUTES : minuteOfDay(end)) - start : DEFAULT_MINUTES
  return { start, length: clamp(length, SHORTEST_MINUTES, DAY_MINUTES - start) }
}

export interface DayBlock extends CalendarOccurrence {
  start: number
  length: number
  /** Parts of the column's width. */
  left: number
  width: number
  /** How many earlier blocks it lies on: each sets it in by a little. */
  depth: number
  /** The minutes before a later block covers it. */
  clear: number
}

type Block = Omit<DayBlock, 'left' | 'width'> & { lane: number }

const lastsAllDay = ({ start, length }: Block) => start === 0 && length >= DAY_MINUTES - 1
/** Each shows its title in its first half hour, and no other may cover that. */
const titlesClash = (a: Block, b: Block) => Math.abs(a.start - b.start) < SHORTEST_MINUTES

/** A block covers the rest of those that began earlier. Only those that begin together stand side by side. */
export function dayBlocks(occurrences: readonly CalendarOccurrence[]): {
  allDay: CalendarOccurrence[]
  timed: DayBlock[]
} {
  const blocks = occurrences.map(
    (each): Block => ({ ...each, ...blockMinutes(each), lane: 0, depth: 0, clear: DAY_MINUTES }),
  )
  blocks.sort((a, b) => a.start - b.start || b.length - a.length)
  const isAllDay = (block: Block) => block.event.allDay || lastsAllDay(block)
  const timed = blocks.filter((block) => !isAllDay(block))

  const groups: Block[][] = []
  for (const [index, block] of timed.entries()) {
    const earlier = timed.slice(0, index)
    const taken = earlier.filter((other) => titlesClash(block, other)).map(({ lane }) => lane)
    while (taken.includes(block.lane)) block.lane++
    const under = earlier.filter((other) => !titlesClash(block, other) && other.start + other.length > block.start)
    block.depth = Math.max(0, ...under.map(({ depth }) => depth + 1))
    for (const other of under) other.clear = Math.min(other.clear, block.start - other.start)
    if (taken.length === 0) groups.push([])
    groups.at(-1)?.push(block)
  }

  const place = (group: Block[]) => {
    const lanes = Math.max(...group.map(({ lane }) => lane)) + 1
    return group.map(({ lane, ...block }): DayBlock => ({ ...block, left: lane / lanes, width: 1 / lanes }))
  }
  return { allDay: blocks.filter(isAllDay), timed: groups.flatMap(place) }
}
