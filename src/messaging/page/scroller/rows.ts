import type { VirtualizerHandle } from 'virtua'
import { type Message, messageKey } from '@/core/chat/message'

export const indexOfKey = (messages: readonly Message[], key: string | null | undefined) =>
  key ? messages.findLastIndex((message) => messageKey(message) === key) : -1

/** Whether the list changed at its start, where the virtualizer has to keep the view in place. */
export function changedAtStart(before: readonly Message[], now: readonly Message[]): boolean {
  const [shorter, longer] = before.length < now.length ? [before, now] : [now, before]
  const [first, otherFirst] = [shorter[0], longer[0]]
  if (!first || !otherFirst || messageKey(first) === messageKey(otherFirst)) return false
  return indexOfKey(longer, messageKey(first)) > 0
}

export type Alignment = 'center' | 'nearest'

const MARGIN_PX = 12

/** The scroll position that shows a row. Of a row that is higher than the list, it shows the beginning. */
export function topForRow(box: HTMLElement, rowTop: number, rowHeight: number, alignment: Alignment): number {
  const atStart = rowTop - MARGIN_PX
  const atEnd = rowTop + rowHeight + MARGIN_PX - box.clientHeight
  return Math.min(atStart, alignment === 'center' ? (atStart + atEnd) / 2 : Math.max(atEnd, box.scrollTop))
}

export function rowsInSight(view: VirtualizerHandle): [first: number, last: number] {
  const { scrollOffset, viewportSize } = view
  return [view.findItemIndex(scrollOffset), view.findItemIndex(scrollOffset + viewportSize - MARGIN_PX)]
}
