import { useState } from 'react'
import type { EmployeeChangePreview } from '@/core/api/platform/employees'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import { Button } from '@/ui/button'
import { PlatformAdminApi } from '../../api'
import { useAction } from '../../shared/hooks'
import { Outcome } from '../../shared/widgets'
import { UpgradePreview } from './upgrade-preview'

export function SelfServeAlignPanel({
  employee,
  onDone,
}: {
  employee: PlatformEmployee
  onDone(message: string): void
}) {
  const action = useAction()
  const [preview, setPreview] = useState<EmployeeChangePreview | null>(null)
  const send = (dryRun: boolean, token?: string) => PlatformAdminApi.alignSelfServeEmployee(employee.id, dryRun, token)

  async function align() {
    if (await action.run('align-apply', () => send(false, preview?.previewToken)))
      onDone(`${employee.name} 已对齐到通用底座。`)
    else setPreview(null)
  }

  return (
    <fieldset disabled={!!action.busy} className="kv-section">
      <p className="kv-hint">
        把存量无模板自建员工对齐到通用底座（bp-kovra-general）：原系统提示词转入独立岗位说明，播种基础技能，保留对话、记忆与已有工作法（learned-*）。
      </p>
      <Outcome of={action} />
      <div className="kv-actions">
        <Button onClick={() => action.run('align-preview', async () => setPreview(await send(true)))}>
          {action.busy === 'align-preview' ? '生成预览中…' : '预览对齐改动'}
        </Button>
        {preview?.previewToken && (
          <Button variant="primary" onClick={align}>
            {action.busy === 'align-apply' ? '对齐中…' : '确认对齐'}
          </Button>
        )}
      </div>
      {preview && <UpgradePreview preview={preview} verb="对齐" />}
    </fieldset>
  )
}
