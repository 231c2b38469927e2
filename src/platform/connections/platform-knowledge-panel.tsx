import type { PlatformKnowledgeState } from '@/core/api/platform/connections'
import { useResource } from '@/core/resource'
import { dotted } from '@/core/rules/lists'
import { Button } from '@/ui/button'
import { confirmQuestion } from '@/ui/console/confirm'
import { Fact, Facts } from '@/ui/page/facts'
import { PlatformAdminApi } from '../api'
import { useAction } from '../shared/hooks'
import { formatDateTime, labelIn } from '../shared/labels'
import { LoadState, Outcome, SectionCard } from '../shared/widgets'

const PlatformKnowledgeStatusLabels = { none: '未开通', incomplete: '开通未完成', active: '已开通', disabled: '已停用' }

const PlatformKnowledgeStepLabels = {
  login: '登录',
  switch_tenant: '切换租户',
  create_tenant: '建租户',
  read_tenant: '读取租户',
  list_knowledge_bases: '查知识库',
  create_knowledge_base: '建知识库',
  list_api_keys: '查 key',
  create_api_key: '生成 key',
  delete_api_key: '删除旧 key',
  verify: '验证 key',
}

const ACTIONS = {
  provision: {
    question: '为这家企业开通平台知识库？将为它建租户、知识库和 key，并打开「知识服务」开关。',
    asking: { okText: '开通', danger: false },
    request: PlatformAdminApi.provisionPlatformKnowledge,
    notice: '平台知识库已开通。',
  },
  rotate: {
    question: '重新生成 key？先生成新 key 并切换，再删除旧 key；切换瞬间正在进行的检索可能失败一次。',
    asking: { okText: '重新生成 key' },
    request: PlatformAdminApi.rotatePlatformKnowledgeKey,
    notice: '已换成新 key。',
  },
  disable: {
    question:
      '停用平台知识库？这家企业的知识检索与发布立即不可用（不会改用服务器的旧配置）；知识库里的数据和 key 都保留，可在连接列表里重新启用。',
    asking: { okText: '停用' },
    request: PlatformAdminApi.disablePlatformKnowledge,
    notice: '平台知识库已停用。',
  },
}

interface PlatformKnowledgePanelProps {
  companyId: string
  /** Changes when the connection list, where it is switched on and freed of other bindings, has changed it. */
  revision: string
  onChanged(): void
}

export function PlatformKnowledgePanel({ companyId, revision, onChanged }: PlatformKnowledgePanelProps) {
  const loaded = useResource(`platform-knowledge:${companyId}`, () => PlatformAdminApi.platformKnowledge(companyId), {
    revision,
  })
  const action = useAction()
  const knowledge = loaded.data?.knowledge

  async function act(key: keyof typeof ACTIONS, question = ACTIONS[key].question) {
    const { asking, request, notice } = ACTIONS[key]
    if (!(await confirmQuestion(question, asking))) return
    await action.run(key, () => request(companyId), notice)
    // Also after a failure: it may have come part of the way.
    loaded.reload()
    onChanged()
  }

  function buttons({ state, configured, otherBinding }: PlatformKnowledgeState) {
    const busy = Boolean(action.busy)
    const resuming = state === 'incomplete'
    return (
      <div className="kv-actions">
        {state === 'none' || resuming ? (
          <Button
            disabled={busy || !configured || otherBinding}
            onClick={() => act('provision', resuming ? '继续完成开通？已完成的步骤不会重做。' : undefined)}
          >
            {action.busy === 'provision' ? '开通中…' : resuming ? '继续开通' : '开通平台知识库'}
          </Button>
        ) : (
          <Button disabled={busy || !configured} onClick={() => act('rotate')}>
            {action.busy === 'rotate' ? '生成中…' : '重新生成 key'}
          </Button>
        )}
        {(state === 'active' || resuming) && (
          <Button variant="ghost-danger" disabled={busy} onClick={() => act('disable')}>
            停用
          </Button>
        )}
      </div>
    )
  }

  return (
    <SectionCard title="平台知识库">
      <p className="kv-hint">
        开通会在平台知识库服务里为这家企业建租户、知识库和一把只限该库的 key。key
        由服务端加密保存，运营人员看不到，企业也不用录入凭据。模型调用经珂沃模型网关，按企业记账。开通同时打开「知识服务」开关，「知识审核」另行决定。
      </p>
      <LoadState of={loaded} loading="正在加载…" />
      <Outcome of={action} />
      {knowledge && <KnowledgeFacts {...knowledge} />}
      {knowledge && buttons(knowledge)}
    </SectionCard>
  )
}

function KnowledgeFacts(knowledge: PlatformKnowledgeState) {
  const { state, lastResult, tenantId, kbId, keySetAt, lastCheckedAt } = knowledge
  const stoppedAt = state === 'incomplete' && lastResult?.ok === false && lastResult.step
  return (
    <>
      {!knowledge.configured && (
        <p className="kv-note kv-note-warn">
          服务器还没有配置平台知识库，暂时不能开通（按运维手册「平台知识库」配置后刷新）。
        </p>
      )}
      <Facts>
        <Fact label="状态">
          {labelIn(PlatformKnowledgeStatusLabels, state)}
          {stoppedAt && `（中断于「${labelIn(PlatformKnowledgeStepLabels, stoppedAt)}」，可直接重试）`}
        </Fact>
        {tenantId && <Fact label="租户">{tenantId}</Fact>}
        {kbId && <Fact label="知识库">{kbId}</Fact>}
        {keySetAt && <Fact label="key 生成于">{formatDateTime(keySetAt)}</Fact>}
        {state !== 'none' && (
          <Fact label="模型调用">
            {knowledge.modelsMetered
              ? '经珂沃模型网关，按企业记账（与数字员工同一钱包与预算）'
              : '尚未接入珂沃模型网关'}
          </Fact>
        )}
        {lastCheckedAt && (
          <Fact label="最近验证">
            {dotted(lastResult?.ok ? '通过' : `未通过（${lastResult?.code ?? '—'}）`, formatDateTime(lastCheckedAt))}
          </Fact>
        )}
        {knowledge.envFallback && state !== 'active' && (
          <Fact label="当前来源">服务器早期的单企业配置；开通后改由平台知识库提供</Fact>
        )}
      </Facts>
      {knowledge.otherBinding && (
        <p className="kv-note kv-note-warn">
          这家企业还有一条早期手工建立的知识库绑定；先在下面的连接列表里撤销它，才能开通平台知识库。
        </p>
      )}
    </>
  )
}
