import type { SheetModel } from './sheet-model'
import type { SheetWorkerRequest, SheetWorkerResponse, SheetWorkerResult } from './sheet-worker'

export interface SheetReader {
  names: string[]
  sheet(index: number): Promise<SheetModel>
}

/**
 * The largest workbooks take a quarter of this. One that declares two billion columns would go on until the tab has no
 * memory left.
 */
const DEADLINE_MS = 30_000

class SheetWorkerClient {
  private readonly worker = new Worker(new URL('./sheet-worker.ts', import.meta.url), { type: 'module' })
  private readonly pending = new Map<number, { resolve(result: SheetWorkerResult): void; reject(error: Error): void }>()
  private nextId = 0
  readonly started = this.nextAnswer()

  constructor(signal: AbortSignal) {
    this.worker.onmessage = ({ data }: MessageEvent<SheetWorkerResponse>) => {
      const request = this.pending.get(data.id)
      this.pending.delete(data.id)
      if (data.ok) request?.resolve(data)
      else request?.reject(new Error(data.error))
    }
    this.worker.onerror = (event) => {
      event.preventDefault()
      this.failAll(event.message || 'worker failed')
    }
    signal.addEventListener('abort', () => this.close())
  }

  ask(request: SheetWorkerRequest, transfer: Transferable[] = []): Promise<SheetWorkerResult> {
    this.worker.postMessage({ ...request, id: this.nextId }, transfer)
    const timer = setTimeout(() => this.close('took too long'), DEADLINE_MS)
    return this.nextAnswer().finally(() => clearTimeout(timer))
  }

  close(reason = 'closed'): void {
    this.failAll(reason)
    this.worker.terminate()
  }

  private nextAnswer(): Promise<SheetWorkerResult> {
    return new Promise((resolve, reject) => this.pending.set(this.nextId++, { resolve, reject }))
  }

  private failAll(reason: string): void {
    for (const { reject } of this.pending.values()) reject(new Error(reason))
    this.pending.clear()
  }
}

async function startWorker(signal: AbortSignal): Promise<SheetWorkerClient> {
  const client = new SheetWorkerClient(signal)
  await client.started
  return client
}

async function openWorkbookInPage(bytes: Uint8Array, name: string): Promise<SheetReader> {
  const { names, sheet } = (await import('./parse-workbook')).parseWorkbook(bytes, name)
  return { names, sheet: async (index) => sheet(index) }
}

/**
 * Parses in a worker, which ends with `signal`, also in the middle of a file. Only where none can start does the page
 * parse: a file that brought the worker down would freeze it.
 */
export async function openWorkbook(bytes: Uint8Array, name: string, signal: AbortSignal): Promise<SheetReader> {
  signal.throwIfAborted()
  const client = await startWorker(signal).catch(() => signal.throwIfAborted())
  if (!client) return openWorkbookInPage(bytes, name)
  const { names = [] } = await client.ask({ type: 'open', bytes, name }, [bytes.buffer]).catch((error) => {
    client.close()
    throw error
  })
  return {
    names,
    async sheet(index) {
      const { model } = await client.ask({ type: 'sheet', index })
      if (!model) throw new Error('empty response')
      return model
    },
  }
}
