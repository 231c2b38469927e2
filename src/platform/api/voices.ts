import type { LiveVoiceCatalog, VoiceFields, VoiceImportResult } from '@/core/api/platform/voices'
import { path } from '@/core/api/request'
import { fieldsOf, listOf } from '@/core/rules/values'
import { adminFetchRaw, ensureOk, jsonInit } from '@/core/transport/admin'
import { del, get, patch, postOnce, put } from './request'

const sampleOf = (id: string) => path`/kovra/live-voices/${id}/sample`
const voiceOf = (companyId: string, employeeId: string) =>
  path`/kovra/companies/${companyId}/employees/${employeeId}/live-voice`

export const voicesApi = {
  liveVoices: () => get<LiveVoiceCatalog>('/kovra/live-voices'),
  createLiveVoice: (voice: Partial<VoiceFields>) => postOnce('/kovra/live-voices', voice),
  updateLiveVoice: (id: string, changes: Partial<VoiceFields>) => patch(path`/kovra/live-voices/${id}`, changes),

  /** A refusal that lists its errors is a report to show, not a failure. */
  async importLiveVoices(voices: unknown, options: { dryRun?: boolean; engineId: string }): Promise<VoiceImportResult> {
    const init = { ...jsonInit('POST', { voices, ...options }), headers: { 'content-type': 'application/json' } }
    const response = await adminFetchRaw('/kovra/live-voices/import', init)
    const report = await response
      .clone()
      .json()
      .catch(() => ({}))
    if (response.status !== 400 || listOf(fieldsOf(report).errors).length === 0) await ensureOk(response)
    return report
  },

  async uploadLiveVoiceSample(id: string, file: Blob): Promise<unknown> {
    const init = { method: 'PUT', headers: { 'content-type': file.type || 'audio/mpeg' }, body: file }
    return (await ensureOk(await adminFetchRaw(sampleOf(id), init))).json()
  },
  removeLiveVoiceSample: (id: string) => del(sampleOf(id)),
  liveVoiceSample: async (id: string) => (await ensureOk(await adminFetchRaw(sampleOf(id)))).blob(),

  employeeLiveVoice: (companyId: string, employeeId: string) =>
    get<{ voiceId: string | null; configLocked: boolean }>(voiceOf(companyId, employeeId)),
  setEmployeeLiveVoice: (companyId: string, employeeId: string, voiceId: string | null) =>
    put(voiceOf(companyId, employeeId), { voiceId }),
}
