import { useState } from 'react'
import type { PairingCode } from '@/core/api/computers/computers'
import type { PlatformComputer } from '@/core/api/platform/fleet'
import { isInService } from '@/core/rules/computers/placement'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { ChoiceField, TextField } from '@/ui/console/fields'
import { PlatformAdminApi } from '../api'
import { ConsoleForm, SubmitRow } from '../shared/form'
import type { ConsoleAction } from '../shared/hooks'
import { runtimeLocationLabel } from '../shared/labels'
import { OneTimeSecretDialog } from '../shared/one-time-secret'
import { ErrorBanner, StatusLine } from '../shared/widgets'

export interface PairingForm {
  purpose: 'add' | 'repair'
  computerKind: 'local' | 'vps'
  computerId: string
  label: string
}

export const repairOf = ({ id, kind }: PlatformComputer) =>
  ({ purpose: 'repair', computerId: id, computerKind: kind === 'vps' ? 'vps' : 'local' }) as const

interface PairingDrawerProps {
  companyId: string
  computers: PlatformComputer[]
  /** The tab keeps it between openings. The code is kept here, and goes with the drawer. */
  form: PairingForm
  action: ConsoleAction
  onEdit(form: PairingForm): void
  onChanged(): void
  onClose(): void
}

export function PairingDrawer({ companyId, computers, form, action, onEdit, onChanged, onClose }: PairingDrawerProps) {
  const { purpose, computerKind, computerId, label } = form
  const targets = computers.filter(isInService)
  const repairs = purpose === 'repair'
  const [issued, setIssued] = useState<PairingCode | null>(null)

  async function issue() {
    setIssued(null)
    const request = { purpose, computerKind, ...(repairs ? { computerId } : { label: label.trim() || undefined }) }
    const done = await action.run('pair', async () => setIssued(await PlatformAdminApi.pairingCode(companyId, request)))
    if (done) onChanged()
  }

  /** A code lets a machine in only as what was chosen when it was issued. */
  const choice = <Name extends keyof PairingForm>(name: Name) => ({
    value: form[name],
    onChange(next: PairingForm[Name]) {
      if (next === form[name]) return
      setIssued(null)
      onEdit({ ...form, [name]: next })
    },
  })

  return (
    <ConsoleDrawer title="签发配对码" busy={action.busy === 'pair'} onClose={onClose}>
      <ConsoleForm label="签发配对码" busy={Boolean(action.busy)} onSubmit={issue}>
        <p className="kv-hint">
          新增会建立一台新电脑；重新连接保留原电脑身份和它上面的员工指派，重装同一台机器请用它，不要先吊销再配对。
        </p>
        <ErrorBanner error={action.error} />
        <div className="kv-console-fields">
          <ChoiceField label="用途" choices={{ add: '新增电脑', repair: '重新连接原电脑' }} {...choice('purpose')} />
          <ChoiceField
            label="类型"
            choices={{ local: '客户自有电脑', vps: '平台托管电脑' }}
            {...choice('computerKind')}
          />
        </div>
        {repairs ? (
          <ChoiceField
            label="目标电脑"
            none="请选择电脑"
            choices={targets.map(({ id, name, kind }) => [id, `${name}（${runtimeLocationLabel(kind)}）`])}
            {...choice('computerId')}
          />
        ) : (
          <TextField
            label="备注"
            maxLength={80}
            placeholder="选填，如「市场部 Mac」"
            value={label}
            onChange={(text) => onEdit({ ...form, label: text })}
          />
        )}
        <StatusLine>{repairs && targets.length === 0 && '这家企业没有可重连的电脑。'}</StatusLine>
        <SubmitRow
          variant={issued ? 'plain' : 'primary'}
          disabled={repairs && !targets.some(({ id }) => id === computerId)}
        >
          {action.busy === 'pair' ? '签发中…' : '签发配对码'}
        </SubmitRow>
        {issued && (
          <OneTimeSecretDialog
            title="一次性配对码"
            value={issued.code}
            expiresInSeconds={issued.expiresInSeconds}
            hint=" 配对码一次有效，属于敏感交付材料，不要贴进工单公开附件。"
            onDone={onClose}
          />
        )}
      </ConsoleForm>
    </ConsoleDrawer>
  )
}
