/** A ref for what opens in place, or is chosen by keys: it scrolls no further than it must to be in sight. */
export const reveal = (element: HTMLElement | null) => void element?.scrollIntoView({ block: 'nearest' })
