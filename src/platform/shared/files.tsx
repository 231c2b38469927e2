// The contents of a file, to read and to write, and the way to pick one.
import type { ComponentProps } from 'react'
import { TextArea } from '@/ui/forms/input'
import './files.css'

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
