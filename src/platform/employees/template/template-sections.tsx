// The editor's three changes that rewrite what the template put into an employee.
import { useState } from 'react'
import type { PlatformMember } from '@/core/api/platform/companies'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import type { BlueprintVersion, CompanyBlueprintAccess } from '@/core/api/platform/templates'
import {
  changedParams,
  filledParams,
  missingRequiredParams,
  type ParamValues,
} from '@/core/rules/platform/blueprint-versions'
import { ChoiceField } from '@/ui/console/fields'
import { InfoNote } from '@/ui/info-note'
import { PlatformAdminApi } from '../../api'
import type { ConsoleAction } from '../../shared/hooks'
import { useDraft } from '../use-draft'
import { ChangeSteps } from './change-steps'
import { versionKey } from './offers'
import { TemplateParamFields } from './param-fields'

interface SectionProps<Draft> {
  employee: PlatformEmployee
  access: CompanyBlueprintAccess
  members?: PlatformMember[]
  action: ConsoleAction
  draft: Draft
  onFinished(message: string): void
}

/** A preview is of one change, from one version. */
const subjectOf = ({ blueprintId, blueprintVersion }: PlatformEmployee, ...change: unknown[]) =>
  JSON.stringify([blueprintId, blueprintVersion, ...change])

export function useParamsDraft({ blueprintParams: saved = {} }: PlatformEmployee, template?: BlueprintVersion) {
  const { fields, edit } = useDraft(saved)
  const parameters = template?.parameters ?? []
  const changed = changedParams(parameters, saved, fields)
  return { parameters, values: fields, edit, changed, dirty: Object.keys(changed).length > 0 }
}

export function ParamsSection({
  employee,
  members,
  action,
  draft,
  onFinished,
}: SectionProps<ReturnType<typeof useParamsDraft>>) {
  const { parameters, values, changed } = draft
  if (parameters.length === 0) return null
  return (
    <section className="kv-section kv-ruled">
      <h3 className="kv-row-title">模板参数</h3>
      <TemplateParamFields
        legend={`参数值会填进这名员工的岗位、提示词和模板 Skill 里。修改后按当前版本 v${employee.blueprintVersion} 重新生成这些内容，预览与冲突处理同升级；员工的记忆、会话与其他配置不变。只填非敏感的文字。`}
        parameters={parameters}
        values={values}
        members={members}
        onChange={draft.edit}
      />
      <ChangeSteps
        key={subjectOf(employee, changed)}
        action={action}
        name="params"
        ready={draft.dirty}
        texts={{
          verb: '修改参数',
          preview: '预览参数修改',
          applying: '修改中…',
          title: '确认修改模板参数',
          question: `将 ${employee.name} 的模板参数（${Object.keys(changed).join('、')}）按预览修改，并重新生成岗位、提示词与模板 Skill 文件；员工改过的文件按预览里的选择处理。`,
          apply: '执行参数修改',
        }}
        send={(dryRun, options) =>
          PlatformAdminApi.editEmployeeParams(employee.id, dryRun, { ...options, params: changed })
        }
        onApplied={() => onFinished('模板参数已更新。')}
      />
    </section>
  )
}

/** The version to go to, and values for what it requires beyond the saved ones. */
export function useTargetDraft({ blueprintParams = {} }: PlatformEmployee, offered: BlueprintVersion[]) {
  const [key, choose] = useState('')
  const [values, setValues] = useState<ParamValues>({})
  const target = offered.find((each) => versionKey(each) === key)
  const missing = missingRequiredParams(target, blueprintParams)
  const params = filledParams(missing, values)
  return {
    offered,
    target,
    params,
    dirty: Boolean(target),
    ready: Boolean(target) && Object.keys(params).length === missing.length,
    choice: { value: target ? key : '', onChange: choose },
    missingFields: {
      legend: '目标版本新增了必填的模板参数，先补填（只填非敏感文字；已有参数值不变）：',
      parameters: missing,
      values,
      onChange: (change: ParamValues) => setValues({ ...values, ...change }),
    },
    clear() {
      choose('')
      setValues({})
    },
  }
}

type TargetSectionProps = SectionProps<ReturnType<typeof useTargetDraft>>

export function UpgradeSection({ employee, access, members, action, draft, onFinished }: TargetSectionProps) {
  const { id, name, blueprintId = '', blueprintVersion: from = 0 } = employee
  const { offered, target, params } = draft
  const pin = access.pins?.[blueprintId]
  const verbFor = (version: number) => (version < from ? '回滚' : '升级')
  const to = target?.version ?? from
  const verb = verbFor(to)

  return (
    <>
      {pin && (
        <InfoNote>{`这家企业的授权锁定在 v${pin}：只能升级或回滚到 v${pin}。要换版本先到「数字员工模板 → 企业授权」改锁。`}</InfoNote>
      )}
      {offered.length === 0 ? (
        <p className="kv-hint">
          {pin === from ? `员工已在锁定的 v${pin}。` : `该模板没有可以升级或回滚到的其他版本（当前 v${from}）。`}
        </p>
      ) : (
        <>
          <ChoiceField
            label="目标版本"
            none="请选择版本"
            choices={offered.map((each) => [
              versionKey(each),
              `v${each.version}（${verbFor(each.version)}${each.status === 'deprecated' ? ' · 已停用版本' : ''}）`,
            ])}
            {...draft.choice}
          />
          <TemplateParamFields {...draft.missingFields} members={members} />
          <ChangeSteps
            key={subjectOf(employee, to, params)}
            action={action}
            name="upgrade"
            ready={draft.ready}
            texts={{
              verb,
              preview: '预览改动',
              applying: `${verb}中…`,
              title: `确认执行模板${verb}`,
              question: `将 ${name} 从 v${from} ${verb}到 v${to}，替换预览中的模板配置和 Skill 文件。员工改过的文件按预览里的选择处理：保留的不动，覆盖的先备份。模板参数、记忆、知识、连接与工作记录都不变。`,
              apply: `执行这次${verb}`,
            }}
            send={(dryRun, options) => PlatformAdminApi.upgradeEmployee(id, to, dryRun, { ...options, params })}
            onApplied={() => {
              draft.clear()
              onFinished(`已${verb}到 v${to}。`)
            }}
          />
        </>
      )}
    </>
  )
}

export function RebindSection({ employee, access, members, action, draft, onFinished }: TargetSectionProps) {
  const { offered, target, params } = draft
  const { id = '', version = 0, name } = target ?? {}
  const destination = `${name || id} v${version}`

  return (
    <>
      <p className="kv-hint">
        把这名员工挪到另一个模板（例如为这家企业派生的专属模板），保留身份、记忆与会话；岗位、提示词、工具和模板的 Skill
        文件换成目标模板的。
      </p>
      {offered.length === 0 ? (
        <InfoNote>
          这家企业没有其他已授权的可用模板。先派生并授权目标模板（见运行手册「为一家企业派生专属模板」）。
        </InfoNote>
      ) : (
        <>
          <ChoiceField
            label="目标模板"
            none="请选择模板"
            choices={offered.map((each) => [
              versionKey(each),
              `${each.name} · v${each.version}（${each.id}）${access.pins?.[each.id] ? ' · 企业锁定版本' : ''}`,
            ])}
            {...draft.choice}
          />
          <TemplateParamFields {...draft.missingFields} members={members} />
          <ChangeSteps
            key={subjectOf(employee, id, version, params)}
            action={action}
            name="rebind"
            ready={draft.ready}
            startsOver
            texts={{
              verb: '换绑',
              preview: '预览改动',
              applying: '换绑中…',
              title: '确认执行模板换绑',
              question: `将 ${employee.name} 换绑到 ${destination}，替换预览中的模板配置和 Skill 文件；员工的身份、记忆与会话保留，改过的文件按预览里的选择处理。`,
              apply: '执行这次换绑',
            }}
            send={(dryRun, options) =>
              PlatformAdminApi.rebindEmployee(employee.id, id, version, dryRun, { ...options, params })
            }
            onApplied={() => {
              draft.clear()
              onFinished(`已换绑到 ${destination}。`)
            }}
          />
        </>
      )}
    </>
  )
}
