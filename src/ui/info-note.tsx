import type { ComponentProps } from 'react'
import { joinClassNames } from './class-names'

const TONES = { quiet: '', warn: 'kv-note-warn', alarm: 'kv-note-alarm' }

export function InfoNote({ tone = 'quiet', className, ...note }: ComponentProps<'p'> & { tone?: keyof typeof TONES }) {
  return <p className={joinClassNames('kv-note', TONES[tone], className)} {...note} />
}
