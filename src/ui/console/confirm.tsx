// Any code may await a confirmation. They are shown one at a time, in the order in which they were asked.
import { useEffect } from 'react'
import { createStore } from '@/core/store'
import { ConfirmModal, type ConfirmOptions } from './confirm-modal'

interface Request {
  id: number
  options: ConfirmOptions
  resolve(answer: boolean): void
}

const useQueue = createStore<{ waiting: Request[] }>(() => ({ waiting: [] }))
let hasHost = false
let lastId = 0

function settle(request: Request, answer: boolean) {
  useQueue.setState(({ waiting }) => ({ waiting: waiting.filter((each) => each !== request) }))
  request.resolve(answer)
}

/** A console mounts one, for its whole life. What still waits when it goes is declined. */
export function ConfirmHost() {
  const first = useQueue(({ waiting }) => waiting[0])
  useEffect(() => {
    hasHost = true
    return () => {
      hasHost = false
      for (const request of useQueue.getState().waiting) settle(request, false)
    }
  }, [])
  return first && <ConfirmModal key={first.id} options={first.options} onDone={(answer) => settle(first, answer)} />
}

/** Without a host, the browser's own box asks. */
export async function confirmDialog(options: ConfirmOptions): Promise<boolean> {
  if (hasHost) {
    return new Promise((resolve) => {
      useQueue.setState(({ waiting }) => ({ waiting: [...waiting, { id: ++lastId, options, resolve }] }))
    })
  }
  const texts = [options.title, options.body].filter((part) => part && typeof part === 'string')
  return typeof window !== 'undefined' && window.confirm(texts.join('\n\n'))
}

/** For one text: up to its first "？" it is the title, and the rest explains. */
export function confirmQuestion(question: string, options: Pick<ConfirmOptions, 'okText' | 'danger'> = {}) {
  const end = question.indexOf('？') + 1 || question.length
  const body = question.slice(end).trim() || undefined
  return confirmDialog({ ...options, title: question.slice(0, end), body, okText: options.okText ?? '继续' })
}
