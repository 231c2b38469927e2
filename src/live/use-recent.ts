import { useEffect, useState } from 'react'

/** The value for a while after it has changed, and nothing after that. */
export function useRecent<Value>(value: Value | null, milliseconds: number): Value | null {
  const [expired, setExpired] = useState<Value | null>(null)
  useEffect(() => {
    if (value === null) return
    const timer = setTimeout(() => setExpired(value), milliseconds)
    return () => clearTimeout(timer)
  }, [value, milliseconds])
  return value === expired ? null : value
}
