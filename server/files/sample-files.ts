import type { App } from '../app'
import { type Sample, type SampleName, samples } from './samples/samples'

/** The key under which the company holds one of the example files. */
export function sampleKey({ db }: App, companyId: string, sample: SampleName): string {
  const id = `${companyId}-${sample}`
  const { name, mime, size, bytes }: Sample = samples[sample]
  if (!db.files.get(id))
    db.files.put({ id, companyId, ownerId: '', name, mime, size: size ?? bytes().length, stored: true, sample })
  return id
}
