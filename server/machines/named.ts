import { conflict, found } from '../http/refusal'
import type { OpenCall } from '../http/route'

export const computerAt = (call: OpenCall) => found(call.db.computers.get(call.param('id')), 'Computer')

/** One that has a runtime of its own, and is still in use. */
export function pairedComputerAt(call: OpenCall) {
  const computer = computerAt(call)
  if (computer.kind === 'cloud' || computer.revokedAt) throw conflict('云端运行环境和已吊销的电脑不能这样设置。')
  return computer
}
