// What screens and server alike do with lists.

/** A missing amount counts as nothing. */
export const sumOf = <Item>(items: readonly Item[], amountOf: (item: Item) => number | null | undefined) =>
  items.reduce((sum, item) => sum + (amountOf(item) ?? 0), 0)

/** The list with the member at its end, or without it. Unless it is said, the member changes sides. */
export const toggled = <Member>(members: readonly Member[], member: Member, present = !members.includes(member)) =>
  present ? [...new Set([...members, member])] : members.filter((each) => each !== member)

/** "Sales · Lin Yue": one line of the parts that are there. */
export const dotted = (...parts: (string | number | false | null | undefined)[]) => parts.filter(Boolean).join(' · ')

/** Whether one of the texts holds what somebody searches for. */
export function matchesSearch(search: string, ...texts: (string | undefined)[]): boolean {
  const wanted = search.trim().toLowerCase()
  return texts.some((text) => text?.toLowerCase().includes(wanted))
}

/** `Map.groupBy`, which some phones' browsers still lack. */
export function groupBy<Item, Key>(items: readonly Item[], keyOf: (item: Item) => Key): Map<Key, Item[]> {
  const groups = new Map<Key, Item[]>()
  for (const item of items) {
    const group = groups.get(keyOf(item))
    if (group) group.push(item)
    else groups.set(keyOf(item), [item])
  }
  return groups
}
