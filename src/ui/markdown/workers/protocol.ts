/** What a worker says about its job: that the code for it has loaded or can't be, and then the result. */
export type Report<Output> = { state: 'begun' } | { state: 'unavailable' } | { state: 'done'; output: Output | null }

/** The worker's side. `load` fetches what a job needs, which doesn't count against its deadline. */
export function serveJobs<Input, Output>(
  work: (input: Input) => Output | null | Promise<Output | null>,
  load?: (input: Input) => Promise<unknown>,
): void {
  const report = (message: Report<Output>) => postMessage(message)
  addEventListener('message', async ({ data }: MessageEvent<Input>) => {
    try {
      await load?.(data)
    } catch {
      return report({ state: 'unavailable' })
    }
    report({ state: 'begun' })
    try {
      report({ state: 'done', output: await work(data) })
    } catch {
      report({ state: 'done', output: null })
    }
  })
}
