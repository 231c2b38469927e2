import { cssVars } from '@/ui/css-vars'

export interface RiseProps {
  /** Milliseconds before the row rises in. */
  delay?: number
  animate?: boolean
}

/** The attributes of a row that rises in. Those that wait are a chat's history, and rise together. */
export const rising = ({ delay = 0, animate = true }: RiseProps) =>
  animate ? { 'data-rising': delay ? 'together' : '', style: cssVars({ delay: `${delay}ms` }) } : undefined
