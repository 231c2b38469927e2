import type { PlatformCompanyDetail } from '@/core/api/platform/companies'
import type { BlueprintVersion } from '@/core/api/platform/templates'
import { dotted, toggled } from '@/core/rules/lists'
import { type ModelPin, normaliseModelPin, type PinnableModel } from '@/core/rules/platform/model-pins'
import { lookUp } from '@/core/rules/values'
import { ChoiceField } from '@/ui/console/fields'
import { FieldGroup } from '@/ui/forms/form-field'
import { Toggle } from '@/ui/forms/toggle'
import { labelIn } from '../../shared/labels'
import { EffortLabels, phoneExclusionNote, ToolFlagRequirements, ToolLabels } from '../employee-texts'

/** A blank: neither the empty choice nor any model's id. */
const KEEP_CUSTOMER_PIN = ' '

const unlisted = (saved: string | null, offered: string[]) =>
  saved && !offered.includes(saved) ? [[saved, `${saved}（已保存，当前列表外）`, true] as const] : []

interface ModelPinProps {
  options: PinnableModel[]
  value: ModelPin
  customerPins?: ModelPin
  onChange(pin: ModelPin): void
}

export function ModelPinFields({ options, value, customerPins, onChange }: ModelPinProps) {
  const { model, reasoningEffort, keepExisting } = value
  const efforts = options.find(({ id }) => id === model)?.reasoningEfforts ?? []
  const hint =
    options.length === 0
      ? '目标电脑尚未上报可选模型。请确认运行环境已更新，并刷新引擎列表。'
      : keepExisting && '选择具体型号或思考等级后，主模型将由运营固定。'

  return (
    <div className="kv-console-fields kv-two-fields col-span-full">
      <ChoiceField
        label="主模型"
        none="跟随默认模型"
        hint={hint}
        disabled={options.length === 0 && !model && !customerPins}
        choices={[
          ...(customerPins ? [[KEEP_CUSTOMER_PIN, `沿用客户设置（${customerPins.model}）`] as const] : []),
          ...unlisted(
            keepExisting ? null : model,
            options.map(({ id }) => id),
          ),
          ...options.map(({ id, label }) => [id, label] as const),
        ]}
        value={keepExisting ? KEEP_CUSTOMER_PIN : (model ?? '')}
        onChange={(choice) =>
          onChange(
            customerPins && choice === KEEP_CUSTOMER_PIN
              ? customerPins
              : normaliseModelPin({ model: choice || null, reasoningEffort }, options),
          )
        }
      />
      <ChoiceField
        label="思考等级"
        none="跟随模型默认等级"
        disabled={efforts.length === 0 && !reasoningEffort}
        choices={[
          ...unlisted(reasoningEffort, efforts),
          ...efforts.map((each) => [each, labelIn(EffortLabels, each)] as const),
        ]}
        value={reasoningEffort ?? ''}
        onChange={(choice) =>
          (choice || null) !== reasoningEffort && onChange({ model, reasoningEffort: choice || null })
        }
      />
    </div>
  )
}

interface ToolsProps {
  allowed: string[]
  selected: string[]
  flags: PlatformCompanyDetail['flags']
  exclusions: BlueprintVersion['toolProfile']['capabilityExclusions']
  onChange(tools: string[]): void
}

export function EmployeeToolsField({ allowed, selected, flags, exclusions, onChange }: ToolsProps) {
  return (
    <FieldGroup
      label="员工工具"
      hint="在岗位允许的范围内选择；软件能力以平台目录为准。微信、打电话和操作手机只能在这里开通，企业管理员之后只能绑定账号或设备、收窄范围，不能开通或放宽。"
    >
      <div className="kv-record-checks">
        {allowed.map((tool) => {
          const needs = lookUp(ToolFlagRequirements, tool)
          const blocked = needs && !flags[needs.flag] && needs.off
          return (
            <Toggle
              key={tool}
              label={labelIn(ToolLabels, tool)}
              description={dotted(blocked, tool === 'phone' && phoneExclusionNote(exclusions?.phone))}
              checked={selected.includes(tool)}
              disabled={!!blocked && !selected.includes(tool)}
              onCheckedChange={(checked) => onChange(toggled(selected, tool, checked))}
            />
          )
        })}
      </div>
    </FieldGroup>
  )
}
