import type { ReactNode } from 'react'
import type { Resource } from '@/core/resource'
import { Hero } from '@/ui/hero'
import { IconCheckCircle } from '@/ui/icons'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import './inbox.css'

interface InboxPageProps {
  title: string
  intro: string
  slogan: string
  children: ReactNode
}

export function InboxPage({ title, intro, slogan, children }: InboxPageProps) {
  return (
    <div className="kv-view kv-scroll">
      <Hero slogan={slogan}>
        <h1>{title}</h1>
        <p>{intro}</p>
      </Hero>
      <div className="kv-inbox">{children}</div>
    </div>
  )
}

interface InboxListProps {
  resource: Resource<unknown>
  empty: string
  rowHeight: number
  /** One `li` for each row. */
  children?: ReactNode[]
}

/** A list that could not be refreshed stays as it was. */
export function InboxList({ resource: { error, reload }, empty, rowHeight, children }: InboxListProps) {
  if (!children) return error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton height={rowHeight} />
  if (children.length === 0) return <EmptyState icon={<IconCheckCircle />}>{empty}</EmptyState>
  return <ul className="kv-inbox-list">{children}</ul>
}
