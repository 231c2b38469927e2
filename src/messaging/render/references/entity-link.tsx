import type { ComponentProps, MouseEvent } from 'react'
import type { EntityRef } from '@/core/text/entity-ids'
import { OPEN_ENTITY } from './open-entity'

const PAGES = { document: 'documents', board: 'boards', card: 'cards', calendar: 'calendar' }

/** A link that the browser never follows, and whose click the message's row never hears. */
export function EntityLink({ to: { type, id }, ...link }: ComponentProps<'a'> & { to: EntityRef }) {
  function open(event: MouseEvent) {
    event.preventDefault()
    event.stopPropagation()
    OPEN_ENTITY[type](id)
  }
  return <a href={`#${PAGES[type]}/${encodeURIComponent(id)}`} onClick={open} {...link} />
}
