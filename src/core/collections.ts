// Changed copies for store updates. Each returns what it was given when nothing changes, so that no screen redraws.
import { isRecord } from './rules/values'

export function withEntry<Value>(map: Record<string, Value>, key: string, value: Value | undefined) {
  if (map[key] === value) return map
  if (value !== undefined) return { ...map, [key]: value }
  const { [key]: _removed, ...rest } = map
  return rest
}

export function withMember<Member>(set: ReadonlySet<Member>, member: Member, present: boolean): ReadonlySet<Member> {
  if (set.has(member) === present) return set
  return new Set(present ? [...set, member] : [...set].filter((each) => each !== member))
}

/** Searches from the end, where the newest items stand. */
export function withItem<Item extends { id: string }>(list: Item[], id: string, change: (item: Item) => Item): Item[] {
  const index = list.findLastIndex((item) => item.id === id)
  const item = list[index]
  const changed = item && change(item)
  return changed && changed !== item ? list.with(index, changed) : list
}

/** Equality of JSON-like values; a field that is `undefined` counts as absent. */
function sameContent(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((item, i) => sameContent(item, b[i]))
  return isRecord(a) && isRecord(b) && Object.keys({ ...a, ...b }).every((key) => sameContent(a[key], b[key]))
}

/** The held value while the fresh one says the same. */
export const keepIfSame = <Value>(held: Value | undefined, fresh: Value): Value =>
  held !== undefined && sameContent(held, fresh) ? held : fresh

/**
 * What a form saves over a record that others change too: only what was changed here since it was opened, over the newest
 * record. Of a list, that is what was added and removed. The fields of `group` only make sense together: who changes one
 * decides on all.
 */
export function overNewest<Fields extends object>(
  opened: Fields,
  typed: Fields,
  newest: Fields,
  group: (keyof Fields)[] = [],
): Fields {
  const isChanged = (name: keyof Fields) => !sameContent(opened[name], typed[name])
  const names = Object.keys({ ...opened, ...typed }) as (keyof Fields)[]
  const changed = names.filter((name) => (group.includes(name) ? group.some(isChanged) : isChanged(name)))
  return Object.assign(
    { ...newest },
    ...changed.map((name) => ({ [name]: merged(opened[name], typed[name], newest[name]) })),
  )
}

function merged(opened: unknown, typed: unknown, newest: unknown) {
  if (!Array.isArray(opened) || !Array.isArray(typed) || !Array.isArray(newest)) return typed
  const kept = newest.filter((each) => typed.includes(each) || !opened.includes(each))
  return [...new Set([...kept, ...typed.filter((each) => !opened.includes(each))])]
}
