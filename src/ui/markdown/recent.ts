/**
 * Remembers what was computed from the texts asked for most recently, up to a total length.
 * Rows of a long list are built anew each time they scroll into view.
 */
export function rememberRecent<Value>(maxLength: number) {
  // An entry weighs more than its text: this keeps thousands of short ones from piling up.
  const weightOf = (text: string) => text.length + 200
  const values = new Map<string, Value>()
  let weight = 0

  function keep<Kept extends Value | undefined>(text: string, value: Kept): Kept {
    if (value === undefined) return value
    if (!values.delete(text)) weight += weightOf(text)
    values.set(text, value)
    for (const oldest of values.keys()) {
      if (weight <= maxLength || oldest === text) break
      values.delete(oldest)
      weight -= weightOf(oldest)
    }
    return value
  }

  return { keep, recall: (text: string) => keep(text, values.get(text)) }
}
