import type { ReactNode } from 'react'

/** Opens at its newest line and stays there as more arrive: a reversed column scrolls from its end. */
export const WhisperLog = ({ label, children }: { label: string; children: ReactNode }) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls only what it can reach
  <div className="kv-messages kv-scroll kv-whisper-log" role="log" aria-label={label} tabIndex={0}>
    <div>{children}</div>
  </div>
)
