import { useState } from 'react'
import type { PlatformCompanyDetail } from '@/core/api/platform/companies'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import type { CompanyBlueprintAccess } from '@/core/api/platform/templates'
import { hasUnsaved } from '@/core/device/unsaved'
import { useUnsavedChangesGuard } from '../../routing/use-unsaved-changes-guard'
import { useAction } from '../../shared/hooks'
import { LoadState, Outcome } from '../../shared/widgets'
import { EmployeeDisclosure } from '../parts'
import { deliverableTemplates, otherVersions, templateOf } from '../template/offers'
import {
  ParamsSection,
  RebindSection,
  UpgradeSection,
  useParamsDraft,
  useTargetDraft,
} from '../template/template-sections'
import { RuntimeForm } from './runtime-form'
import { SessionPolicyPanel, useSessionPolicyDraft } from './session-policy-panel'
import { useRuntimeDraft } from './use-runtime-draft'

interface EditorProps {
  employee: PlatformEmployee
  detail: PlatformCompanyDetail
  access: CompanyBlueprintAccess
  configOpen: boolean
  onDone(message: string): void
  onRefresh(): void
}

/** Nobody starts editing a record that is known to be old. */
export function EmployeeConfigGate({
  refreshing,
  refreshError,
  ...editor
}: EditorProps & { refreshing: boolean; refreshError: string | null }) {
  const [ready, setReady] = useState(false)
  if (!ready && !refreshing && !refreshError) setReady(true)
  if (ready) return <EmployeeConfigEditor {...editor} />
  return (
    <LoadState of={{ data: null, error: refreshError, reload: editor.onRefresh }} loading="正在读取最新员工配置…" />
  )
}

function EmployeeConfigEditor({ employee, detail, access, configOpen, onDone, onRefresh }: EditorProps) {
  const action = useAction()
  const template = templateOf(access, employee)
  const drafts = {
    config: useRuntimeDraft(employee, detail.computers),
    sessions: useSessionPolicyDraft(detail.company.id, employee, onRefresh),
    params: useParamsDraft(employee, template),
    upgrade: useTargetDraft(employee, otherVersions(access, employee)),
    rebind: useTargetDraft(
      employee,
      deliverableTemplates(access).filter(({ id }) => id !== employee.blueprintId),
    ),
  }
  const unsaved = Object.entries(drafts).flatMap(([section, { dirty }]) => (dirty ? section : []))
  const busy = Boolean(action.busy || drafts.sessions.action.busy)
  const release = useUnsavedChangesGuard(unsaved.length > 0, busy, `「${employee.name}」有尚未保存的设置。`)

  /** The detail closes after a change, unless that would lose the edits of another section. */
  function finishSection(section: string, message: string) {
    if (unsaved.some((other) => other !== section) || hasUnsaved()) {
      action.setNotice(`${message} 其他编辑仍在此页，可继续保存。`)
      onRefresh()
    } else {
      release()
      onDone(message)
    }
  }

  const section = <Name extends keyof typeof drafts>(name: Name) => ({
    employee,
    access,
    action,
    members: detail.members,
    draft: drafts[name],
    onFinished: (message: string) => finishSection(name, message),
  })

  return (
    <fieldset data-kept aria-label={`配置 ${employee.name}`} disabled={busy} className="kv-employee-editor">
      <Outcome of={action} />
      <EmployeeDisclosure title="运行配置" initiallyOpen={configOpen}>
        <RuntimeForm {...section('config')} detail={detail} template={template} onRefresh={onRefresh} />
        <SessionPolicyPanel employee={employee} draft={drafts.sessions} />
        <ParamsSection {...section('params')} />
      </EmployeeDisclosure>
      <EmployeeDisclosure title="升级 / 回滚模板版本">
        <UpgradeSection {...section('upgrade')} />
      </EmployeeDisclosure>
      <EmployeeDisclosure title="换绑模板">
        <RebindSection {...section('rebind')} />
      </EmployeeDisclosure>
    </fieldset>
  )
}
