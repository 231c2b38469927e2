import type { Literal } from 'mdast'

export const DIAGRAM_LANGUAGE = 'mermaid'

/** Text that stands as it was written, since formatting it would cost too much. */
interface Verbatim extends Literal {
  type: 'verbatim'
}

declare module 'mdast' {
  interface RootContentMap {
    verbatim: Verbatim
  }
}

export const verbatim = (value: string): Verbatim => ({ type: 'verbatim', value })
