// The browser's own undo knows nothing of what a script inserts or removes, so the field keeps its own.
import type { TextRange } from './serialize'

const MAX_STEPS = 200
const PAUSE_MS = 1000

interface Step {
  content: Node[]
  selection: TextRange
}

export function createHistory(root: HTMLElement) {
  const steps = { undo: [] as Step[], redo: [] as Step[] }
  let run: { kind: string; at: number } | null = null

  const stepOf = (selection: TextRange): Step => ({
    content: [...root.childNodes].map((node) => node.cloneNode(true)),
    selection,
  })

  return {
    /** Call before an edit. Edits of one kind that follow each other closely are undone together. */
    record(selection: TextRange, kind?: string): void {
      const continues = run && run.kind === kind && Date.now() - run.at < PAUSE_MS
      if (!continues) steps.undo = [...steps.undo.slice(1 - MAX_STEPS), stepOf(selection)]
      steps.redo = []
      run = kind ? { kind, at: Date.now() } : null
    },

    endRun(): void {
      run = null
    },

    /** Puts the content back and returns the selection that went with it. */
    travel(direction: 'undo' | 'redo', selection: TextRange): TextRange | null {
      const step = steps[direction].pop()
      if (!step) return null
      steps[direction === 'undo' ? 'redo' : 'undo'].push(stepOf(selection))
      root.replaceChildren(...step.content)
      run = null
      return step.selection
    },

    clear(): void {
      steps.undo = []
      steps.redo = []
      run = null
    },
  }
}
