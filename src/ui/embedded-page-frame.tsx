import type { ReactNode } from 'react'

/** Gives a page that lays itself out the whole height, and air at its sides and below. */
export const EmbeddedPageFrame = ({ children }: { children: ReactNode }) => <div className="kv-embed">{children}</div>
