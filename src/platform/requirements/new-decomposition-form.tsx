import { useId, useState } from 'react'
import type { CompanyRequirements } from '@/core/api/platform/requirements'
import { toggled } from '@/core/rules/lists'
import { MAX_DECOMPOSITION_TITLE_CHARS } from '@/core/rules/platform/decompositions'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { TextField } from '@/ui/console/fields'
import { FieldGroup } from '@/ui/forms/form-field'
import { submitting } from '@/ui/forms/submitting'
import { Toggle } from '@/ui/forms/toggle'
import { platformRequirementsApi } from '../api/requirements'
import { navigateConsole } from '../routing/navigation'
import { useAction } from '../shared/hooks'
import { ErrorBanner } from '../shared/widgets'
import { requirementErrorText, requirementTitle } from './requirement-texts'

export function NewDecompositionForm({ company, onClose }: { company: CompanyRequirements; onClose(): void }) {
  const formId = useId()
  const [title, setTitle] = useState('')
  const [requirementIds, setRequirementIds] = useState(company.requirements.map(({ id }) => id))
  const [isCreated, setCreated] = useState(false)
  const action = useAction(requirementErrorText)
  // The editor's code may still be on its way, and a second press would make a second decomposition.
  const busy = !!action.busy || isCreated

  async function create() {
    const { decomposition } = await platformRequirementsApi.create(company.id, { title: title.trim(), requirementIds })
    setCreated(true)
    navigateConsole({ page: 'decomposition', id: decomposition.id })
  }

  return (
    <ConsoleDrawer
      title="新建拆解"
      sub={company.name}
      busy={busy}
      footer={
        <>
          <Button disabled={busy} onClick={onClose}>
            取消
          </Button>
          <Button type="submit" form={formId} variant="primary" busy={busy} disabled={requirementIds.length === 0}>
            {busy ? '创建中…' : '创建'}
          </Button>
        </>
      }
      onClose={onClose}
    >
      <form id={formId} className="kv-console-form" onSubmit={submitting(() => action.run('create', create))}>
        <TextField
          label="名称"
          maxLength={MAX_DECOMPOSITION_TITLE_CHARS}
          placeholder="如：首批数字员工"
          value={title}
          onChange={setTitle}
        />
        <FieldGroup label="依据哪些需求（各用客户最近交付的那一版）">
          {company.requirements.map((each) => (
            <Toggle
              key={each.id}
              label={requirementTitle(each)}
              description={`第 ${each.deliveredVersion} 版 · ${each.counts?.total ?? 0} 条`}
              checked={requirementIds.includes(each.id)}
              onCheckedChange={(checked) => setRequirementIds(toggled(requirementIds, each.id, checked))}
            />
          ))}
        </FieldGroup>
        <ErrorBanner error={action.error} />
      </form>
    </ConsoleDrawer>
  )
}
