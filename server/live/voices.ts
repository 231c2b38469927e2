import type { EmployeeLiveVoice, LiveVoice } from '@/core/api/live/live-voices'
import { isConfigLocked } from '@/core/rules/employees/hiring'
import type { App } from '../app'
import { accessTo } from '../company/access'
import { forbidden, found, invalid } from '../http/refusal'
import { inCompany, recordOf } from '../http/route'
import type { VoiceRecord } from './records'
import { hum, toWav } from './speech'

const PITCH_HZ = { female: 210, neutral: 165, male: 115 }

/** A voice that has been switched off gives way to the default one. */
export function pitchOf(voice: VoiceRecord | undefined): number {
  return voice?.enabled ? PITCH_HZ[voice.gender ?? 'neutral'] + (voice.sortOrder % 4) * 8 : PITCH_HZ.neutral
}

export const voicesInOrder = ({ db }: App) => db.voices.all().sort((a, b) => a.sortOrder - b.sortOrder)

export function sampleOf(voice: VoiceRecord): Response {
  const sample = found(voice.sample, 'Sample')
  const [type, bytes] =
    sample === 'spoken'
      ? ['audio/wav', toWav(hum(1, pitchOf({ ...voice, enabled: true })))]
      : [sample.contentType, Buffer.from(sample.base64, 'base64')]
  return new Response(new Uint8Array(bytes), { headers: { 'content-type': type, 'x-content-type-options': 'nosniff' } })
}

export const voiceRoutes = [
  inCompany('GET /kovra/live-voices', (call): { voices: LiveVoice[] } => ({
    voices: voicesInOrder(call)
      .filter(({ enabled }) => enabled)
      .map(({ id, name, gender, description, sample }) => ({ id, name, gender, description, hasSample: !!sample })),
  })),

  inCompany('GET /kovra/live-voices/:id/sample', (call) => {
    const voice = call.db.voices.get(call.param('id'))
    return sampleOf(found(voice?.enabled && voice, 'Voice'))
  }),

  inCompany('GET /kovra/agents/:id/live-voice', (call): EmployeeLiveVoice => {
    const employee = recordOf(call, call.db.employees, 'Employee')
    const voice = call.db.voices.get(employee.voiceId)
    return {
      voice: voice && { id: voice.id },
      locked: isConfigLocked(employee.config),
      voiceDisabled: voice?.enabled === false,
    }
  }),

  inCompany('PUT /kovra/agents/:id/live-voice', (call) => {
    const employee = recordOf(call, call.db.employees, 'Employee')
    if (!accessTo(call, call.member, employee).manage)
      throw forbidden('Only those who manage this employee can do that')
    if (isConfigLocked(employee.config)) throw forbidden('The platform sets the voice of this employee', 'locked')
    const voiceId = call.body.optionalText('voiceId')
    if (voiceId && !call.db.voices.get(voiceId)?.enabled) throw invalid('This voice is not available')
    call.db.employees.update(employee, { voiceId })
  }),
]
