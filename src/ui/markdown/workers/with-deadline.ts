import type { Report } from './protocol'

const LOADING_DEADLINE_MS = 60_000

/**
 * Runs jobs in a worker, one at a time, and ends the worker when one overruns: nothing else can stop a regular
 * expression or a library's loop. A job that overran or threw gives `null`; it rejects when the code can't be loaded.
 */
export function withDeadline<Input, Output>(start: () => Worker, deadlineMs: number) {
  let worker: Worker | undefined
  let busy = false
  const waiting: (() => Promise<void>)[] = []

  function stop() {
    worker?.terminate()
    worker = undefined
  }

  function run(input: Input) {
    let timer: ReturnType<typeof setTimeout>
    return new Promise<Output | null>((resolve, reject) => {
      function unavailable() {
        stop()
        reject(new Error('The worker could not be loaded'))
      }
      function overran() {
        stop()
        resolve(null)
      }
      worker ??= start()
      timer = setTimeout(unavailable, LOADING_DEADLINE_MS)
      worker.onerror = unavailable
      worker.onmessage = ({ data: report }: MessageEvent<Report<Output>>) => {
        clearTimeout(timer)
        if (report.state === 'begun') timer = setTimeout(overran, deadlineMs)
        else if (report.state === 'done') resolve(report.output)
        else unavailable()
      }
      worker.postMessage(input)
    }).finally(() => clearTimeout(timer))
  }

  async function work() {
    busy = true
    // The newest first: it is what the reader has just scrolled to.
    for (let job = waiting.pop(); job; job = waiting.pop()) await job()
    busy = false
  }

  return (input: Input) =>
    new Promise<Output | null>((resolve, reject) => {
      waiting.push(() => run(input).then(resolve, reject))
      if (!busy) void work()
    })
}
