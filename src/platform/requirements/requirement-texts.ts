import type { Titled } from '@/core/api/common'
import type { PlatformMaterial } from '@/core/api/platform/requirements'
import { errorMessage } from '@/core/errors'
import { formatBeijingDateTime } from '@/core/rules/billing/beijing-days'
import { AUDIO_FILE_PATTERN } from '@/core/rules/platform/decompositions'
import type { Tone } from '@/core/rules/tone'
import { labelIn } from '../shared/labels'

const RequirementBlockLabels = {
  flow: '流程步骤',
  rules: '规则',
  exceptions: '例外',
  open: '待确认',
  acceptance: '验收条件',
}
export const blockLabel = (block: string) => labelIn(RequirementBlockLabels, block)

export const RequirementSourceLabels = { interview: '访谈', material: '资料', manual: '人工' }

export const MaterialStatusLabels: Record<string, { label: string; tone: Tone }> = {
  pending: { label: '提炼中', tone: 'gray' },
  extracted: { label: '已提炼', tone: 'green' },
  unsupported: { label: '读不了', tone: 'amber' },
  failed: { label: '失败', tone: 'red' },
  transcribing: { label: '转写中', tone: 'gray' },
  awaiting_speakers: { label: '等客户对说话人', tone: 'amber' },
}

export const CoverageLabels = { covered: '已覆盖', partial: '部分覆盖', uncovered: '未覆盖' }

export const requirementTitle = ({ title }: Pick<Titled, 'title'>) => title || '未命名需求'
export const decompositionTitle = ({ title }: Pick<Titled, 'title'>) => title || '未命名拆解'

export const deliveryLine = (delivery: { deliveredVersion: number; deliveredAt: string }) =>
  `已交付第 ${delivery.deliveredVersion} 版 · ${formatBeijingDateTime(delivery.deliveredAt)}`

export const requirementErrorText = (failure: unknown) =>
  failure instanceof Error ? errorMessage(failure).replace(/\s*\(\d{3}\)$/, '') : '操作失败，请重试。'

export function materialOutcome({ status, extraction, extractedVersion, error }: PlatformMaterial) {
  if (status !== 'extracted') return error
  const { added, duplicates, conflicts } = extraction
  const written = extractedVersion ? `（写进第 ${extractedVersion} 版草稿）` : ''
  return `加了 ${added ?? 0} 条，重复 ${duplicates ?? 0} 条，说法不一致 ${conflicts ?? 0} 条${written}`
}

export const isRecordingFile = ({ name, type }: File) => AUDIO_FILE_PATTERN.test(name) || type.startsWith('audio/')

/** The transcription service tells a recording's format by its name. */
export function recordingName(typed: string, fileName: string): string {
  if (!typed) return fileName
  return AUDIO_FILE_PATTERN.test(typed) ? typed : `${typed}.${/\.([^.]*)$/.exec(fileName)?.[1] ?? 'm4a'}`
}
