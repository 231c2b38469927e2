import type { ComponentProps, ReactNode } from 'react'
import { joinClassNames } from '../class-names'
import { IconChevronRight } from '../icons'

/** A line that opens what stands below it. */
export function Fold({ summary, className, children, ...details }: { summary: ReactNode } & ComponentProps<'details'>) {
  return (
    <details {...details} className={joinClassNames('kv-fold', className)}>
      <summary>
        <IconChevronRight />
        {summary}
      </summary>
      {children}
    </details>
  )
}
