/** `JSON.parse` takes any depth, but `JSON.stringify` runs out of stack: what is too deep can't be written again. */
export function nestsDeeperThan(limit: number, value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return false
  return limit === 0 || Object.values(value).some((inner) => nestsDeeperThan(limit - 1, inner))
}
