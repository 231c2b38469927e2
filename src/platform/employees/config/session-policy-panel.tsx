import { useState } from 'react'
import type { ResolvedSessionPolicy } from '@/core/api/employees/employees'
import type { StoredSessionPolicy } from '@/core/api/platform/employees'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import {
  isParallelPolicy,
  MAX_ACTIVE_WORK_ITEMS,
  MAX_PARALLEL_SESSIONS,
  PRIORITY_POLICY_LABELS,
  parseLimitInput,
  priorityPolicyOrNull,
  resolveSessionPolicy,
  SESSION_POLICY_ERRORS,
  SESSION_POLICY_SOURCE_LABELS,
  type SessionPolicyForm,
  sameSessionPolicy,
  sessionPolicyForm,
  sessionPolicyInheritLabel,
  sessionPolicyPayload,
  validateSessionPolicy,
} from '@/core/rules/employees/session-policy'
import { Button } from '@/ui/button'
import { ChoiceField } from '@/ui/console/fields'
import { Fact, Facts } from '@/ui/page/facts'
import { PlatformAdminApi } from '../../api'
import { FormProblems } from '../../shared/form'
import { useAction } from '../../shared/hooks'
import { lines } from '../../shared/records'
import { Outcome } from '../../shared/widgets'
import { newestOf, useDraft } from '../use-draft'
import { WorkDirsPanel } from './work-dirs-panel'

const numberRange = (last: number) => Array.from({ length: last }, (_, index) => String(index + 1))

export function useSessionPolicyDraft(companyId: string, employee: PlatformEmployee, onSaved: () => void) {
  const { id, templateSessions, sessionPolicy = null, sessionPolicyEffective } = employee
  const action = useAction()
  // The answer to a save stands in until the record has been read again.
  const [answer, setAnswer] = useState<StoredSessionPolicy & { over: PlatformEmployee }>()
  const stored =
    answer?.over === employee
      ? answer
      : {
          override: sessionPolicy,
          effective: sessionPolicyEffective ?? resolveSessionPolicy(templateSessions, sessionPolicy),
        }
  const saved = sessionPolicyForm(stored.override)
  const draft = useDraft(saved)

  const send = (bodyOf: () => Promise<object>, notice: string) =>
    action.run(
      'session-policy',
      async () => {
        setAnswer({ ...(await PlatformAdminApi.setSessionPolicy(id, await bodyOf())), over: employee })
        draft.discard()
        onSaved()
      },
      notice,
    )

  async function merged() {
    const { sessionPolicy } = await newestOf(companyId, employee)
    return sessionPolicyPayload(draft.over(sessionPolicyForm(sessionPolicy)))
  }
  return {
    ...draft,
    dirty: !sameSessionPolicy(draft.fields, saved),
    stored,
    action,
    save: () => send(merged, '并发策略已保存。'),
    followTemplate: () => send(async () => ({ policy: null }), '已恢复模板默认。'),
  }
}

export function SessionPolicyPanel({
  employee,
  draft,
}: {
  employee: PlatformEmployee
  draft: ReturnType<typeof useSessionPolicyDraft>
}) {
  const { fields: form, dirty, edit, stored, action, save, followTemplate } = draft
  const previewed = resolveSessionPolicy(employee.templateSessions, form)
  const problems = validateSessionPolicy(form).map((code) => SESSION_POLICY_ERRORS[code])
  const savable = dirty && problems.length === 0
  const field = (name: keyof SessionPolicyForm, parse: (text: string) => number | string | null) => ({
    none: sessionPolicyInheritLabel(employee.templateSessions, form, name),
    value: String(form[name] ?? ''),
    onChange: (text: string) => edit({ [name]: parse(text) }),
  })

  return (
    <section aria-label={`${employee.name} 的并发策略`} className="kv-section kv-ruled">
      <h3 className="kv-row-title">并发策略</h3>
      <p className="kv-hint">企业侧只能查看。</p>
      <div className="kv-console-fields kv-two-fields">
        <ChoiceField
          label="并行上限"
          hint="并行上限是同时运行的工作会话数：1 时工作与聊天共用一个会话；从 2 起每个工作项一个会话，聊天另有会话、不计入。"
          choices={numberRange(MAX_PARALLEL_SESSIONS).map((n) => [n, n === '1' ? '1（现行为，一个会话）' : n])}
          {...field('maxParallelSessions', parseLimitInput)}
        />
        <ChoiceField
          label="活跃上限"
          hint="活跃上限是占着工作会话的工作项数（含等输入、等审批的），不低于并行上限，其余排队，唤醒不会丢。"
          choices={numberRange(MAX_ACTIVE_WORK_ITEMS).map((n) => [n, n])}
          {...field('maxActiveWorkItems', parseLimitInput)}
        />
        <ChoiceField
          label="排队顺序"
          hint="排队可以先到先做，或按工作项优先级（紧急、高、普通或未设、低，同级先到先做）。"
          choices={PRIORITY_POLICY_LABELS}
          {...field('priorityPolicy', priorityPolicyOrNull)}
        />
      </div>
      <FormProblems problems={problems} />
      {/* Above the fields, it would push the one that brought it from under the pointer. */}
      {isParallelPolicy(previewed) && (
        <p className="kv-hint">
          每个工作会话在员工主目录下有自己的目录（work-sessions/&lt;工作项&gt;/），别的会话不能写；记忆每轮结束后合并回去，两边都改过的两边都保留。
          {employee.gitWorkspace && '每个会话各检出一份代码仓库，磁盘占用约为活跃上限 × 一份检出。'}
          工作结束后只自动清理 node_modules
          这类可再生的缓存；交付物和检出（无论是否已推送）留到企业（管理员或工作项负责人）或平台在下面释放。默认单个目录超过
          5 GB 会提醒；全部目录合计超过 20 GB 会通知企业管理员和平台，但不停工；电脑剩余不足 5 GB
          时新工作排队等空间。给不出独立目录的旧运行环境，仍让用 git 的员工在一个会话里工作。
        </p>
      )}
      <Outcome of={action} />
      <div className="kv-actions">
        <Button variant="primary" disabled={!savable} onClick={save}>
          {action.busy ? '保存中…' : '保存并发策略'}
        </Button>
        <Button disabled={Object.keys(stored.override ?? {}).length === 0} onClick={followTemplate}>
          恢复模板默认
        </Button>
      </div>
      <Facts>
        <Fact label="当前生效">
          <SessionPolicyLine policy={stored.effective} />
        </Fact>
        {savable && (
          <Fact label="保存后">
            <SessionPolicyLine policy={previewed} />
          </Fact>
        )}
      </Facts>
      <p className="kv-hint">
        工作会话需要同时满足：企业开启「工作会话隔离」、生效的并行上限 ≥
        2、员工电脑的运行环境支持工作会话；否则员工仍在一个会话里工作。
      </p>
      {/* Directories are reported only under a parallel policy, so a new one reads them again. */}
      <WorkDirsPanel key={stored.effective.maxParallelSessions} agentId={employee.id} />
    </section>
  )
}

function SessionPolicyLine({ policy }: { policy: ResolvedSessionPolicy }) {
  const from = (name: keyof SessionPolicyForm) => `（${SESSION_POLICY_SOURCE_LABELS[policy.source[name]]}）`
  return lines(
    `并行 ${policy.maxParallelSessions}${from('maxParallelSessions')}· 活跃 ${policy.maxActiveWorkItems}${from('maxActiveWorkItems')}· ${PRIORITY_POLICY_LABELS[policy.priorityPolicy]}${from('priorityPolicy')}`,
    !isParallelPolicy(policy) && '并行上限为 1：工作与聊天共用一个会话（现行为）。',
  )
}
