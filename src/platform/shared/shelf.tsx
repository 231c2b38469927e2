// What the pages of the catalogue draw alike.
import type { ComponentProps, ReactNode } from 'react'
import { TextArea } from '@/ui/forms/input'
import './shelf.css'

export const Shelf = ({ children }: { children: ReactNode }) => <div className="kv-shelf">{children}</div>

/** A text as it is stored. It is a tab stop, so that the keyboard can scroll a long one. */
export const SourceText = (pre: ComponentProps<'pre'>) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
  <pre tabIndex={0} className="kv-source-text" {...pre} />
)

export const SourceInput = (area: ComponentProps<'textarea'>) => (
  <TextArea spellCheck={false} className="kv-source-input" {...area} />
)

export const FileInput = ({ accept, onPick }: { accept: string; onPick(file: File | null): void }) => (
  <input
    type="file"
    accept={accept}
    className="kv-file-input"
    onChange={({ target }) => onPick(target.files?.[0] ?? null)}
  />
)
