import {
  COMPACTION_POLICIES,
  COMPACTION_PROFILE_KEYS,
  type CompactionPolicy,
  type CompactionProfile,
} from '@/core/rules/employees/compaction'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { InfoNote } from '@/ui/info-note'
import { ConsoleForm } from '../../shared/form'
import { Outcome } from '../../shared/widgets'
import { RadioCards } from '../parts'
import { useChoice } from '../use-draft'
import {
  CompactionProfiles,
  compactionBudget,
  compactionProfileLabel,
  compactionTone,
  type ProfileChoice,
} from './compaction-profiles'

export const PolicyPill = ({ policy }: { policy: CompactionPolicy }) => (
  <Badge tone={compactionTone(policy)}>{compactionProfileLabel(policy)}</Badge>
)

const TEXTS = {
  company: {
    inherit: '跟随平台默认',
    save: '保存企业默认档位',
    saved: '已保存企业默认档位：空闲员工数秒内自动热生效，执行中的任务将在当前回合结束后平滑切换。',
    advice: '，优先只对个别员工开启',
  },
  employee: {
    inherit: '跟随企业默认',
    save: '保存员工档位',
    saved: '已保存：空闲时数秒内自动热生效，执行中将在当前回合结束后平滑切换。',
    advice: '',
  },
}

const PROFILE_CARDS = COMPACTION_PROFILE_KEYS.map((value) => {
  const { name, badge, tone, description } = CompactionProfiles[value]
  return {
    value,
    title: name,
    extra: <Badge tone={tone}>{badge}</Badge>,
    description: `${compactionBudget(COMPACTION_POLICIES[value])} · ${description}`,
  }
})

interface CompactionFormProps {
  scope: keyof typeof TEXTS
  saved: CompactionProfile | null
  inherited: CompactionPolicy
  inheritDetail?: string
  disabled?: boolean
  send(profile: CompactionProfile | null): Promise<unknown>
}

export function CompactionForm({ scope, saved, inherited, inheritDetail, disabled, send }: CompactionFormProps) {
  const { action, choice, dirty, choose, discard } = useChoice<ProfileChoice>(saved ?? '')
  const texts = TEXTS[scope]
  return (
    <ConsoleForm
      label={texts.save}
      busy={!!action.busy}
      onSubmit={() => action.run('save', () => send(choice || null), texts.saved)}
    >
      <RadioCards<ProfileChoice>
        label="上下文压缩档位选择"
        name={`compaction-${scope}`}
        compact={scope === 'employee'}
        options={[
          { value: '', title: texts.inherit, extra: <PolicyPill policy={inherited} />, description: inheritDetail },
          ...PROFILE_CARDS,
        ]}
        disabled={disabled}
        value={choice}
        onChange={choose}
      />
      {choice === 'full_context' && (
        <InfoNote tone="warn">
          <b>高费用提示</b>
          {`满窗 1M 档在 800k 触发自动压缩，日常高频长聊成本可达节能档的 2–3 倍，建议仅用于超大文档深度分析或排障对照${texts.advice}。`}
        </InfoNote>
      )}
      <Outcome of={action} />
      <div className="kv-actions">
        <Button type="submit" variant="primary" disabled={!dirty || disabled}>
          {action.busy ? '保存中…' : texts.save}
        </Button>
        {dirty && <Button onClick={discard}>取消更改</Button>}
      </div>
    </ConsoleForm>
  )
}
