import type { ComponentProps } from 'react'
import { Badge } from '../badge'

/** A state in a console: a badge whose dot is there unless it is turned off. */
export const Pill = ({ dot = true, ...badge }: ComponentProps<typeof Badge>) => <Badge {...badge} dot={dot} />
