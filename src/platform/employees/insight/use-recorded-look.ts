import { useResource } from '@/core/resource'
import { lookUp } from '@/core/rules/values'
import { describeLoadError } from '../../shared/hooks'

/** Each request is written into the company's audit log, so what was read is never read again unasked. */
export function useRecordedLook<Data>(key: string, load: () => Promise<Data>, refusals: Record<string, string>) {
  const { data, error, code } = useResource(key, load, { refreshOnHello: false })
  return { data, error: error && (lookUp(refusals, code) ?? describeLoadError({ error, code })) }
}
