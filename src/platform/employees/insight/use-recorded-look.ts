import { useResource } from '@/core/resource'
import { lookUp } from '@/core/rules/values'
import { describeLoadError } from '../../shared/hooks'

/** Each request is written into the company's audit log, so what was read is never read again unasked. */
export function useRecordedLook<Args extends unknown[], Data>(
  refusals: Record<string, string>,
  request: (...args: Args) => Promise<Data>,
  ...args: Args
) {
  const { data, error, code } = useResource(JSON.stringify(args), () => request(...args), { refreshOnHello: false })
  return { data, error: error && (lookUp(refusals, code) ?? describeLoadError({ error, code })) }
}
