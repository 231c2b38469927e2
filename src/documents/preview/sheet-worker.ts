// Holds one open workbook, and turns one sheet at a time into a model.
import { parseWorkbook, type Workbook } from './parse-workbook'
import type { SheetModel } from './sheet-model'

export type SheetWorkerRequest = { type: 'open'; bytes: Uint8Array; name: string } | { type: 'sheet'; index: number }

export interface SheetWorkerResult {
  names?: string[]
  model?: SheetModel
}

export type SheetWorkerResponse = { id: number } & (({ ok: true } & SheetWorkerResult) | { ok: false; error: string })

let workbook: Workbook | undefined

function answer(request: SheetWorkerRequest): SheetWorkerResult {
  if (request.type === 'open') {
    workbook = parseWorkbook(request.bytes, request.name)
    return { names: workbook.names }
  }
  if (!workbook) throw new Error('no workbook open')
  return { model: workbook.sheet(request.index) }
}

const respond = (response: SheetWorkerResponse) => postMessage(response)

addEventListener('message', ({ data }: MessageEvent<SheetWorkerRequest & { id: number }>) => {
  try {
    respond({ id: data.id, ok: true, ...answer(data) })
  } catch (error) {
    respond({ id: data.id, ok: false, error: error instanceof Error ? error.message : String(error) })
  }
})

// Requests count from 1. This answer to none of them says that the worker has started.
respond({ id: 0, ok: true })
