import { Component, type ReactNode } from 'react'
import type { Resource } from '@/core/resource'
import { Hero } from '@/ui/hero'
import { IconCheckCircle } from '@/ui/icons'
import { takeLostFocus } from '@/ui/layers/focus'
import { ignoreLatePresses } from '@/ui/layers/stray-presses'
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
  private list: HTMLElement | undefined
  private readonly setList = (list: HTMLUListElement) => {
    this.list = list
    return ignoreLatePresses(list)
  }

  /** Where the row stands that the person points at, or else writes in. */
  getSnapshotBeforeUpdate() {
    const focused = this.list?.querySelector('li:focus-within')
    const row = this.list?.querySelector('li:hover') ?? focused
    const neighbour = focused?.nextElementSibling ?? focused?.previousElementSibling
    return row ? { row, top: row.getBoundingClientRect().top, focused, neighbour } : null
  }

  componentDidUpdate(_props: unknown, _state: unknown, held: ReturnType<Rows['getSnapshotBeforeUpdate']>) {
    if (!held) return
    // A dismissed row takes the focus with it.
    if (!held.focused?.isConnected) takeLostFocus(held.neighbour?.querySelector('article'))
    const moved = held.row.isConnected && held.row.getBoundingClientRect().top - held.top
    if (moved) this.list?.closest('.kv-scroll')?.scrollBy({ top: moved, behavior: 'instant' })
  }

  render() {
    return (
      <ul ref={this.setList} className="kv-inbox-list">
        {this.props.children}
      </ul>
    )
  }
}
