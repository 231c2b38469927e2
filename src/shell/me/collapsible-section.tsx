import { type ReactNode, useState } from 'react'
import { IconChevronRight } from '@/ui/icons'
import './me.css'

/** Its content is drawn only while it is open, so nothing in it loads or polls unseen. */
export function CollapsibleSection({ title, children }: { title: string; children: ReactNode }) {
  const [open, setOpen] = useState(false)
  return (
    <div className="kv-card kv-settings">
      <button type="button" className="kv-setting" aria-expanded={open} onClick={() => setOpen(!open)}>
        <span className="kv-row-main kv-row-title">{title}</span>
        <IconChevronRight />
      </button>
      {open && children}
    </div>
  )
}
