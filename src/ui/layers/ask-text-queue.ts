import { createSignal } from '@/core/signal'

export interface AskTextOptions {
  title?: string
  message: string
  defaultValue?: string
  placeholder?: string
  required?: boolean
  multiline?: boolean
  confirmLabel?: string
}

export interface AskTextRequest {
  id: number
  options: AskTextOptions
  returnFocus: HTMLElement | null
}

export const askTextValid = (text: string, required?: boolean) => !required || text.trim() !== ''

/** Prompts appear one at a time, in the order in which they were asked. */
function createAskTextQueue() {
  const waiting: { request: AskTextRequest; resolve: (answer: string | null) => void }[] = []
  const changes = createSignal<void>('askText')
  let lastId = 0

  return {
    subscribe: changes.on,
    current: () => waiting[0]?.request ?? null,

    ask: (options: AskTextOptions, returnFocus: HTMLElement | null) =>
      new Promise<string | null>((resolve) => {
        waiting.push({ request: { id: ++lastId, options, returnFocus }, resolve })
        if (waiting.length === 1) changes.emit()
      }),

    /** False when the answer is refused, or the request is not the one on show. `null` cancels. */
    settle(id: number, answer: string | null): boolean {
      const head = waiting[0]
      if (head?.request.id !== id) return false
      if (answer !== null && !askTextValid(answer, head.request.options.required)) return false
      waiting.shift()
      head.resolve(answer)
      changes.emit()
      return true
    },
  }
}

export const askTextQueue = createAskTextQueue()
