// Where the events of one day stand in its column: by the clock on the wall, as the grid's hours are.
import { type CalendarOccurrence, occurrenceEnd } from '@/core/rules/calendar/occurrences'
import { clamp } from '@/core/rules/values'
import { addDays, DAY_MINUTES, DEFAULT_MINUTES } from './days'

const SHORTEST_MINUTES = 30

const minuteOfDay = (time: Date) => time.getHours() * 60 + time.getMinutes()

/** Cut at midnight. */
function blockMinutes(each: CalendarOccurrence): { start: number; length: number } {
  const start = minuteOfDay(each.occurrence)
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
}

type Block = Omit<DayBlock, 'left' | 'width'> & { lane: number }

const overlap = (a: Block, b: Block) => a.start < b.start + b.length && b.start < a.start + a.length

/** Blocks that overlap stand side by side: each in the first lane that is free, and as wide as its neighbours leave it. */
export function dayBlocks(occurrences: readonly CalendarOccurrence[]): DayBlock[] {
  const blocks = occurrences.map((each): Block => ({ ...each, ...blockMinutes(each), lane: 0 }))
  blocks.sort((a, b) => a.start - b.start || b.length - a.length)

  // Only blocks that hang together, if through others, share the width.
  const groups: Block[][] = []
  let groupEnd = 0
  for (const block of blocks) {
    if (block.start >= groupEnd) groups.push([])
    const group = groups.at(-1) ?? []
    const taken = group.filter((other) => overlap(block, other)).map((other) => other.lane)
    while (taken.includes(block.lane)) block.lane++
    group.push(block)
    groupEnd = Math.max(groupEnd, block.start + block.length)
  }

  return groups.flatMap((group) => {
    const lanes = Math.max(...group.map((block) => block.lane)) + 1
    return group.map(({ lane, ...block }) => {
      const further = group.filter((other) => other.lane > lane && overlap({ lane, ...block }, other))
      const end = Math.min(lanes, ...further.map((other) => other.lane))
      return { ...block, left: lane / lanes, width: (end - lane) / lanes }
    })
  })
}
