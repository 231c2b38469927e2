import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import type { FlagValues, PlatformCompanyDetail } from '@/core/api/platform/companies'
import {
  dependentFlagsOn,
  ExperimentalFlags,
  FlagPrerequisites,
  missingPrerequisite,
  RiskyFlags,
  unmetDependencies,
} from '@/core/rules/platform/flag-catalogue'
import { isOneOf } from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import { LinkButton } from '@/ui/button'
import { SwitchControl } from '@/ui/forms/switch-control'
import { selfServeReadiness, selfServeReadinessText } from '../audit/audit-texts'
import { labelIn } from '../shared/labels'
import { FlagDescriptions, firstSentence, flagLabel } from './flag-texts'
import { defaultText, type PendingFlagSettings } from './save-flags'

interface FlagRowProps {
  flag: string
  detail: PlatformCompanyDetail
  shown: FlagValues
  pending: PendingFlagSettings
  onSet(keys: readonly string[], value: boolean | 'default'): void
}

const labelsOf = (keys: readonly string[]) => keys.map(flagLabel).join('、')

export function FlagRow({ flag, detail, shown, pending, onSet }: FlagRowProps) {
  const [expanded, setExpanded] = useState(false)
  const row = useRef<HTMLDivElement>(null)
  const { flags, flagOverrides } = detail
  const on = shown[flag] === true
  const description = labelIn(FlagDescriptions, flag)
  const isOverridden = flagOverrides && flag in flagOverrides
  const unmet = on ? unmetDependencies(flag, shown) : []
  const stranded = flags[flag] && !on ? dependentFlagsOn(flag, shown) : []
  const missing = on ? undefined : missingPrerequisite(flag, shown)
  const readiness =
    on && flag === 'kovra_self_serve_computer_choice'
      ? selfServeReadinessText(selfServeReadiness(detail.computers, detail.employees))
      : []
  /** The preview grows above the rows, and the next press must not meet another switch. */
  function set(keys: readonly string[], value: boolean | 'default') {
    const top = () => row.current?.getBoundingClientRect().top ?? 0
    const before = top()
    flushSync(() => onSet(keys, value))
    row.current?.closest('.kv-scroll')?.scrollBy({ top: top() - before, behavior: 'instant' })
  }
  const link = (text: string, onClick: () => void) => <LinkButton onClick={onClick}>{text}</LinkButton>

  return (
    <div ref={row} className="kv-flag" data-nested={flag in FlagPrerequisites || undefined} data-blocked={missing}>
      <div className="kv-row-main">
        <p className="kv-flag-title">
          <b>{flagLabel(flag)}</b>
          {flag in pending ? (
            <Badge compact tone="blue">
              {pending[flag] === 'default' ? '待恢复默认' : '待确认'}
            </Badge>
          ) : (
            flagOverrides && (
              <Badge compact tone={isOverridden ? 'gray' : 'calm'}>
                {isOverridden ? '本企业已设' : '默认'}
              </Badge>
            )
          )}
          {isOneOf(ExperimentalFlags, flag) && (
            <Badge compact tone="purple">
              试验
            </Badge>
          )}
          {isOneOf(RiskyFlags, flag) && (
            <Badge compact tone="amber">
              注意风险
            </Badge>
          )}
        </p>
        <p className="kv-hint">
          {expanded ? description : firstSentence(description)}
          {firstSentence(description) !== description && link(expanded ? '收起' : '详情', () => setExpanded(!expanded))}
        </p>
        {unmet.length > 0 && (
          <p className="kv-hint kv-text-amber">
            需要同时打开：{labelsOf(unmet)}
            {link('一起打开', () => set(unmet, true))}
          </p>
        )}
        {stranded.length > 0 && <p className="kv-hint kv-text-amber">关掉后「{labelsOf(stranded)}」会失去前置条件。</p>}
        {missing && <p className="kv-hint">需先开启{flagLabel(missing)}</p>}
        {readiness.map((line) => (
          <p key={line} className="kv-hint">
            {line}
          </p>
        ))}
      </div>
      {!(flag in pending) &&
        isOverridden !== false &&
        link(isOverridden ? `恢复默认（${defaultText(detail, flag)}）` : '恢复默认', () => set([flag], 'default'))}
      <SwitchControl on={on} label={flagLabel(flag)} disabled={!!missing} onChange={(next) => set([flag], next)} />
    </div>
  )
}
