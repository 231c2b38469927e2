import type { Block, Passage } from '../weight'
import type { Diagram } from './diagram.worker'
import type { Code } from './highlighter.worker'
import { withDeadline } from './with-deadline'

// Ordinary jobs take a hundredth of this; the rest is for slow and busy devices.
const DEADLINE_MS = 2000

export const parse = withDeadline<Passage, Block[]>(
  () => new Worker(new URL('./grammar.worker.ts', import.meta.url), { type: 'module' }),
  DEADLINE_MS,
)

export const highlight = withDeadline<Code, string>(
  () => new Worker(new URL('./highlighter.worker.ts', import.meta.url), { type: 'module' }),
  DEADLINE_MS,
)

export const drawDiagram = withDeadline<string, Diagram>(
  () => new Worker(new URL('./diagram.worker.ts', import.meta.url), { type: 'module' }),
  DEADLINE_MS,
)
