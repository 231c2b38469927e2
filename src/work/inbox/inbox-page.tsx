import { Component, createRef, type ReactNode } from 'react'
import type { Resource } from '@/core/resource'
import { Hero } from '@/ui/hero'
import { IconCheckCircle } from '@/ui/icons'
import { takeLostFocus } from '@/ui/layers/focus'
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
  return <Rows>{children}</Rows>
}

/** A request may arrive while somebody is about to decide another: that one stays under the pointer. */
class Rows extends Component<{ children: ReactNode }> {
  private readonly list = createRef<HTMLUListElement>()

  /** Where the row stands that the person points at, or writes in. */
  getSnapshotBeforeUpdate() {
    const row = this.list.current?.querySelector('li:is(:hover, :focus-within)')
    if (!row) return null
    const neighbour = row.nextElementSibling ?? row.previousElementSibling
    return { row, neighbour, top: row.getBoundingClientRect().top }
  }

  componentDidUpdate(_props: unknown, _state: unknown, held: ReturnType<Rows['getSnapshotBeforeUpdate']>) {
    if (!held) return
    // A dismissed row takes the focus with it.
    if (!held.row.isConnected) return takeLostFocus(held.neighbour?.querySelector('article'))
    const moved = held.row.getBoundingClientRect().top - held.top
    if (moved) this.list.current?.closest('.kv-scroll')?.scrollBy({ top: moved, behavior: 'instant' })
  }

  render() {
    return (
      <ul ref={this.list} className="kv-inbox-list">
        {this.props.children}
      </ul>
    )
  }
}
