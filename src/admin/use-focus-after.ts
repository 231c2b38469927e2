import { useEffect, useRef } from 'react'

/** A ref for the button that opens an inline form. When the form closes with the focus in it, the button gets it back. */
export function useFocusAfter(open: boolean) {
  const button = useRef<HTMLButtonElement>(null)
  const wasOpen = useRef(open)
  useEffect(() => {
    if (wasOpen.current && !open && document.activeElement === document.body) button.current?.focus()
    wasOpen.current = open
  }, [open])
  return button
}
