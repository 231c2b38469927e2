// How requirements and their materials are put into words, for the company and for the platform's console.
import type { MaterialExtraction, Requirement, RequirementMaterial } from '@/core/api/live/requirements'
import { formatShanghaiDateTime } from '@/core/format/time'
import { type Translate, useLocaleCode, useTranslate } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import { REQUIREMENT_BLOCKS, requirementConfirmState } from '@/core/rules/live/requirements'
import { isOneOf } from '@/core/rules/values'
import { Badge } from './badge'

export const requirementBlockLabel = (t: Translate, block: string) =>
  isOneOf(REQUIREMENT_BLOCKS, block) ? t(`live.req.block.${block}`) : block

type TimeFormat = (time: string | null | undefined) => string

/** Requirements are shared with the platform's staff, so their times are always Beijing's. */
export function useRequirementTimeFormat(): TimeFormat {
  const locale = useLocaleCode()
  return (time) => formatShanghaiDateTime(time, locale)
}

export function formatSpeakingTime(t: Translate, seconds: number | null): string {
  if (seconds === null) return '—'
  const whole = Math.max(0, Math.round(seconds))
  return t('live.req.duration', { m: Math.floor(whole / 60), s: whole % 60 })
}

export const versionLabel = (t: Translate, v: number) => (v ? t('live.req.version', { v }) : t('live.req.noVersion'))

export const unsettledCounts = (t: Translate, { counts }: Requirement) =>
  dotted(
    counts.unconfirmed && t('live.req.unconfirmedCount', { n: counts.unconfirmed }),
    counts.disputed && t('live.req.p.disputedCount', { n: counts.disputed }),
  )

export const requirementSummaryLine = (t: Translate, requirement: Requirement, time: TimeFormat) =>
  dotted(
    versionLabel(t, requirement.currentVersion),
    t('live.req.openCount', { n: requirement.counts.open }),
    unsettledCounts(t, requirement),
    requirement.lastInterviewAt
      ? t('live.req.lastInterview', { when: time(requirement.lastInterviewAt) })
      : t('live.req.noInterview'),
  )

const STATUS_LOOKS = {
  archived: ['gray', 'live.req.p.archived'],
  confirmed: ['green', 'live.req.status.confirmed'],
  changedSinceConfirmed: ['amber', 'live.req.p.changedSinceConfirmed'],
  draft: ['gray', 'live.req.status.draft'],
} as const

export function RequirementStatusBadge({ requirement }: { requirement: Requirement }) {
  const t = useTranslate()
  const [tone, key] = STATUS_LOOKS[requirement.archived ? 'archived' : requirementConfirmState(requirement)]
  return <Badge tone={tone}>{t(key)}</Badge>
}

function materialExtractionText(extraction: MaterialExtraction, v: number | null, t: Translate): string {
  const { remapped, added, held } = extraction
  if (remapped === null) return t('live.req.material.extracted', { n: added ?? 0, v: v ?? 0 })
  const counts = (remapped ? (['added', 'updated', 'removed'] as const) : (['added'] as const))
    .filter((name) => extraction[name])
    .map((name) => t(`live.req.material.ex.${name}`, { n: extraction[name] ?? 0 }))
  const body = [
    counts.join(t('live.req.material.ex.sep')) || t(`live.req.material.ex.${remapped ? 'unchanged' : 'none'}`),
    remapped && held ? t('live.req.material.ex.held', { n: held }) : '',
    v ? t('live.req.material.ex.version', { v }) : '',
  ]
  return dotted(t(`live.req.material.ex.${remapped ? 'again' : 'taken'}`), body.join(''))
}

export function materialStatusText(t: Translate, { status, extraction, extractedVersion, error }: RequirementMaterial) {
  if (status === 'extracted') return materialExtractionText(extraction, extractedVersion, t)
  return t(`live.req.material.${status}`) + (error ? `：${error}` : '')
}
