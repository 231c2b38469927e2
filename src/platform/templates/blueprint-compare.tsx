import { useEffect, useEffectEvent } from 'react'
import { Pill } from '@/ui/console/pill'
import { TextDiffSection } from '@/ui/console/text-diff-section'
import { FormField } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { EmptyState } from '@/ui/states'
import { PlatformAdminApi } from '../api'
import { useAnswer } from '../shared/hooks'
import { LoadState, StatusLine } from '../shared/widgets'
import { type BlueprintGroup, pickBlueprintVersion, versionLabel, versionsOf } from './blueprint-groups'
import { compareBlueprintVersions } from './version-texts'

interface BlueprintCompareProps {
  group: BlueprintGroup
  fromVersion?: number
  to: number
  onPair(from: number, to: number): void
}

export const BlueprintCompare = (props: BlueprintCompareProps) =>
  props.group.others.length > 0 ? (
    <Comparison {...props} />
  ) : (
    <EmptyState>这个模板只有一个版本，没有可对比的。</EmptyState>
  )

function Comparison({ group, fromVersion, to, onPair }: BlueprintCompareProps) {
  const versions = versionsOf(group)
  const numbers = versions.map(({ version }) => version)
  const from = fromVersion ?? numbers.find((each) => each < to) ?? numbers.find((each) => each !== to) ?? to
  const writePair = useEffectEvent(() => onPair(from, to))
  useEffect(() => {
    if (!fromVersion) writePair()
  }, [fromVersion])

  const before = useAnswer(PlatformAdminApi.blueprint, group.id, from)
  const after = useAnswer(PlatformAdminApi.blueprint, group.id, to)
  const changes = before.data && after.data && compareBlueprintVersions(before.data.blueprint, after.data.blueprint)
  const options = versions.map((each) => ({ value: String(each.version), label: versionLabel(each) }))
  const unknown = pickBlueprintVersion(group, from) ? [] : [{ value: String(from), label: `v${from}（不可用）` }]

  return (
    <>
      <div className="grid grid-cols-2 gap-3">
        <FormField label="从">
          <Select
            ariaLabel="对比起始版本"
            value={String(from)}
            options={[...unknown, ...options]}
            onValueChange={(value) => onPair(Number(value), to)}
          />
        </FormField>
        <FormField label="到">
          <Select
            ariaLabel="对比目标版本"
            value={String(to)}
            options={options}
            onValueChange={(value) => onPair(from, Number(value))}
          />
        </FormField>
      </div>
      <LoadState of={before} />
      <LoadState of={after} />
      {!changes && !before.error && !after.error && <StatusLine>正在读取两个版本…</StatusLine>}
      {changes?.length === 0 && (
        <EmptyState>{from === to ? '选两个不同的版本。' : '两个版本的内容完全相同。'}</EmptyState>
      )}
      {changes?.map(({ key, label, change, ...texts }) => (
        <div key={key}>
          <h3 className="kv-label kv-badges">
            {label}
            {change === 'added' && <Pill tone="green">新增</Pill>}
            {change === 'removed' && <Pill tone="red">删除</Pill>}
          </h3>
          <TextDiffSection {...texts} label={`${label}差异`} />
        </div>
      ))}
    </>
  )
}
