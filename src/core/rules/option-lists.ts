/** Wraps around; −1 when no option is enabled. */
export function nextEnabledIndex(options: readonly { disabled?: boolean }[], from: number, direction: 1 | -1): number {
  const count = options.length
  for (let step = 1; step <= count; step++) {
    const index = (((from + step * direction) % count) + count) % count
    if (!options[index]?.disabled) return index
  }
  return -1
}

/** What was typed wins over what is chosen. */
export function comboboxInitialIndex(
  options: readonly { value: string; label: string }[],
  value: string | null | undefined,
  query: string,
): number {
  const typed = query.trim().toLowerCase()
  const exact = options.findIndex((option) => [option.value, option.label].some((text) => text.toLowerCase() === typed))
  if (typed && exact >= 0) return exact
  const chosen = options.findIndex((option) => option.value === value)
  return Math.max(0, chosen)
}

/** Keeps a chosen id valid when its list changes. */
export const pickListId = (items: readonly { id: string }[], id: string | null | undefined) =>
  (items.find((item) => item.id === id) ?? items[0])?.id ?? null
