import { type ReactNode, useState } from 'react'
import { type WechatEmployeeGrantState, type WechatGrant, wechatApi } from '@/core/api/channels/wechat'
import { overNewest } from '@/core/collections'
import { useResource } from '@/core/resource'
import { WECHAT_OPERATIONS } from '@/core/rules/company/wechat'
import { toggled } from '@/core/rules/lists'
import { Button } from '@/ui/button'
import { FieldError, FieldGroup } from '@/ui/forms/form-field'
import { SearchField } from '@/ui/forms/search-field'
import { submitting } from '@/ui/forms/submitting'
import { Checkbox, Toggle } from '@/ui/forms/toggle'
import { IconRefresh } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { Skeleton } from '@/ui/states'
import { useAdminAction } from '../../use-admin-action'
import { isGrantSavable, labelChats, WechatOperationLabels } from './rules'

const allowedBy = ({ operations, chatRefs }: WechatGrant): WechatGrant => ({ operations, chatRefs })

export function WechatEmployeeGrant({ agentId, onSaved }: { agentId: string; onSaved(): void }) {
  const {
    data: state,
    error,
    loading,
    reload,
  } = useResource(`wechat-grant-${agentId}`, () => wechatApi.employee(agentId))
  const action = useAdminAction(() => {
    onSaved()
    return reload()
  }, '保存失败，请重试。')
  if (state && !state.enabled && !state.granted) return null
  if (!state && !error) return <Skeleton rows={2} />

  function save(grant: WechatGrant | null) {
    const id = state?.instanceId
    if (!id) return
    void action.act('save', async () => {
      if (!grant) return wechatApi.revoke(id, agentId)
      const newest = await wechatApi.employee(agentId)
      if (state.granted && !newest.granted) throw new Error('这份授权刚被撤销，尚未保存。请刷新微信状态后再改。')
      await wechatApi.grant(id, agentId, overNewest(allowedBy(state), grant, allowedBy(newest)))
    })
  }

  function refresh() {
    action.setError(null)
    reload()
  }

  const saving = action.busy !== null
  const failure = action.error ?? error
  const refreshButton = (
    <Button variant="ghost" icon={<IconRefresh />} disabled={saving} onClick={refresh}>
      刷新微信状态
    </Button>
  )
  return (
    <>
      {state ? (
        <WechatGrantForm state={state} busy={saving || loading} onSave={save}>
          {refreshButton}
        </WechatGrantForm>
      ) : (
        <div>{refreshButton}</div>
      )}
      {failure && <FieldError>{failure}</FieldError>}
    </>
  )
}

interface WechatGrantFormProps {
  state: WechatEmployeeGrantState
  busy: boolean
  /** `null` takes the grant away. */
  onSave(grant: WechatGrant | null): void
  /** Further buttons. */
  children: ReactNode
}

function WechatGrantForm({ state, busy, onSave, children }: WechatGrantFormProps) {
  const { platformEnabled, ready, instanceId, eligibleOperations, chats } = state
  const stored = {
    of: JSON.stringify(state),
    granted: state.granted,
    operations: state.operations,
    chatRefs: state.chatRefs,
  }
  const [draft, setDraft] = useState(stored)
  // Compared by value: a reload that brings nothing new leaves the ticks alone.
  if (draft.of !== stored.of) setDraft(stored)
  const [search, setSearch] = useState('')
  const { granted, operations, chatRefs } = draft
  const change = (patch: Partial<typeof draft>) => setDraft({ ...draft, ...patch })
  const locked = busy || !ready
  const canSave = instanceId !== null && (granted ? isGrantSavable(state, draft) : state.granted)

  const submit = () => onSave(granted ? { operations, chatRefs } : null)

  return (
    <form className="kv-channel-stack" onSubmit={submitting(submit)}>
      {!platformEnabled && (
        <InfoNote tone="warn" role="status">
          需平台开通：这位员工能否使用微信由平台在员工配置中决定；开通后，企业可以在这里收窄账号、操作和会话。
        </InfoNote>
      )}
      {instanceId && ready ? (
        <p>账号：{state.label}</p>
      ) : (
        <p className="kv-text-amber">
          {instanceId
            ? '账号状态需要重新核对，请在上方检查电脑和微信登录。'
            : '请先在上方「电脑上的微信账号」绑定这台电脑的微信账号。'}
        </p>
      )}
      <Toggle
        label="授权这位员工使用这个微信账号"
        checked={granted}
        disabled={busy || !(granted || (ready && platformEnabled))}
        onCheckedChange={(on) => change({ granted: on })}
      />
      {granted && (
        <>
          <FieldGroup label="允许的操作">
            <div className="flex flex-wrap gap-x-6">
              {WECHAT_OPERATIONS.map((operation) => {
                const isEligible = eligibleOperations.includes(operation)
                return (
                  <Checkbox
                    key={operation}
                    label={WechatOperationLabels[operation] + (isEligible ? '' : '（岗位不允许）')}
                    checked={operations.includes(operation)}
                    disabled={locked || !isEligible}
                    onCheckedChange={(on) => change({ operations: toggled(operations, operation, on) })}
                  />
                )
              })}
            </div>
          </FieldGroup>
          <FieldGroup
            label={`允许的会话（已选 ${chatRefs.length} 个）`}
            hint="仅限勾选的会话。换账号后需要重新授权；发送结果不确定时不会自动重发。"
          >
            <SearchField
              label="搜索微信会话"
              placeholder="按联系人或群名称搜索"
              value={search}
              disabled={locked}
              onValueChange={setSearch}
              // Enter in a search must not save the grant.
              onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
            />
            <div className="kv-wechat-chats">
              {labelChats(chats)
                .filter(({ name }) => name.includes(search))
                .map(({ ref, label }) => (
                  <Checkbox
                    key={ref}
                    label={label}
                    checked={chatRefs.includes(ref)}
                    disabled={locked}
                    onCheckedChange={(on) => change({ chatRefs: toggled(chatRefs, ref, on) })}
                  />
                ))}
              {chats.length === 0 && <p className="kv-hint">等待电脑提供当前账号的会话目录。</p>}
            </div>
          </FieldGroup>
        </>
      )}
      <div className="kv-actions">
        <Button type="submit" variant="primary" busy={busy} disabled={!canSave}>
          {busy ? '保存中…' : granted ? '保存微信授权' : '关闭微信授权'}
        </Button>
        {children}
      </div>
    </form>
  )
}
