import { type BaseTranslate, translateOr } from '@/core/i18n'
import { lookUp } from '@/core/rules/values'

/** A purpose has the same colour everywhere. */
const LlmPurposes = {
  'agent-turn': '#0078C8',
  'convene-speech': '#4FC2F4',
  'inbox-triage': '#FF7A6B',
  'synthetic-wake-gate': '#FFA39A',
  agenda: '#C84E3F',
  compaction: '#9B7BD4',
  'completion-verify': '#7A5BB8',
  'steer-summary': '#B898DD',
  'convene-decision': '#D4B3FF',
  palette: '#F4B740',
  gender: '#BA8418',
  'avatar-image': '#D49520',
  'agent-image': '#E8A030',
  'memory-embedding': '#5B9BB8',
  'knowledge-llm': '#4E8F7A',
  'knowledge-embedding': '#6FAF98',
  'knowledge-rerank': '#93C8B5',
  'memory-tidy': '#B7A4D6',
  'live-call-host': '#D6A4B7',
  'requirement-transcribe': '#B9A3D6',
  'live-call': '#C98FA3',
  'audio-transcribe': '#9F8BC4',
  'phone-call': '#B58A6E',
}

export const purposeSwatch = (purpose: string) => lookUp(LlmPurposes, purpose) ?? '#94A8BC'

function purposeText(t: BaseTranslate, purpose: string, suffix: string, fallback: string): string {
  const name = purpose.replace(/(?:^|-)(\w)/g, (_, first: string) => first.toUpperCase())
  return lookUp(LlmPurposes, purpose) ? translateOr(t, `adminobs.purpose${name}${suffix}`, fallback) : fallback
}

export const purposeLabel = (t: BaseTranslate, purpose: string) => purposeText(t, purpose, '', purpose)
export const purposeBlurb = (t: BaseTranslate, purpose: string) => purposeText(t, purpose, 'Blurb', '')
