import { useState } from 'react'
import type { EnterpriseConnection } from '@/core/api/platform/connections'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import type { CompanyTabProps } from '../company/use-company'
import { navigateConsole, returnToList, useRouteChange } from '../routing/navigation'
import { LoadState, Outcome, SectionCard } from '../shared/widgets'
import { BindingForm } from './binding-form'
import { BuiltInConnectionForm, ConnectionForm, NewConnectionEntry } from './connection-forms'
import { ConnectionTable, type FormKind } from './connection-table'
import type { ConnectionDraft } from './edit-plan'
import { PlatformKnowledgePanel } from './platform-knowledge-panel'
import { useConnections } from './use-connections'
import './connections.css'

export function CompanyConnectionsTab({ route, companyId, detail: { flags }, loaded }: CompanyTabProps) {
  const state = useConnections(companyId, loaded.reload)
  const { list, types, definitions, action, busy } = state
  /** Of the connection that is open, as it was when the form was opened. */
  const [form, setForm] = useState<{ kind: FormKind; connection: EnterpriseConnection } | null>(null)
  const connections = list.data?.connections
  const opened = connections?.find(({ id }) => id === route.objectId)
  const closeForm = () => setForm(null)
  useRouteChange(closeForm)

  function openForm(kind: FormKind, connection: EnterpriseConnection) {
    navigateConsole({ ...route, objectId: connection.id })
    setForm({ kind, connection })
  }

  async function closing(request: Promise<boolean>) {
    const succeeded = await request
    if (succeeded) closeForm()
    return succeeded
  }

  function drawForm() {
    if (!types || !form) return null
    const { kind, connection } = form
    const spec = state.connectionSpec(connection)
    if (kind === 'bind') {
      return (
        spec && (
          <BindingForm
            connection={connection}
            spec={spec}
            busy={busy}
            employees={list.data?.employees ?? []}
            directConnectorsOn={flags.kovra_direct_connectors === true}
            onSubmit={(binding, webOff) => closing(state.bind(connection, binding, webOff))}
            onCancel={closeForm}
          />
        )
      )
    }
    const editing = {
      title: `编辑「${connection.name}」`,
      initial: connection,
      busy,
      onSubmit: (draft: ConnectionDraft) => closing(state.update(connection, draft)),
      onCancel: closeForm,
    }
    if (!connection.definition) return spec && <BuiltInConnectionForm {...editing} spec={spec} />
    return (
      <ConnectionForm {...editing} definitions={definitions.filter(({ id }) => id === connection.definition?.id)} />
    )
  }

  const loadState = <LoadState of={list} loading="正在加载连接…" />
  const outcome = <Outcome overRows of={action} />

  return (
    <>
      <SectionCard title="企业连接">
        <p className="kv-hint">
          平台建连接与绑定；凭据由企业负责人或管理员在珂沃「管理 → 企业连接」录入，平台看不到也不经手。
          {flags.kovra_connectors !== true && ' 这家企业还没打开「企业连接」开关，企业侧暂时看不到这些连接。'}
          合并、删分支、改仓库设置或成员、发版要企业开启「工作控制」（含审批）后才可绑定，员工每次调用都要先经企业审批。
        </p>
        {loadState}
        {!route.objectId && outcome}
        {connections && <ConnectionTable state={state} connections={connections} listRoute={route} onForm={openForm} />}
      </SectionCard>
      {connections && types && (
        <NewConnectionEntry
          types={types.filter(({ type, available }) => available && type !== 'viridar')}
          definitions={definitions}
          busy={busy}
          onSubmit={state.create}
        />
      )}
      <PlatformKnowledgePanel
        companyId={companyId}
        revision={JSON.stringify(connections?.filter(({ type }) => type === 'viridar') ?? [])}
        onChanged={state.reload}
      />
      {route.objectId && (
        <ConsoleDrawer
          wide
          title={opened ? `连接详情 · ${opened.name}` : connections ? '找不到这条连接' : '连接详情'}
          busy={busy}
          onClose={() => returnToList({ ...route, objectId: undefined })}
        >
          <div className="kv-section">
            {loadState}
            {opened && (
              <>
                {outcome}
                <ConnectionTable
                  state={state}
                  connections={[opened]}
                  onForm={(kind) => setForm(form?.kind === kind ? null : { kind, connection: opened })}
                />
                {drawForm()}
              </>
            )}
            {connections && !opened && <p>这家企业没有这条连接。请核对链接或返回列表。</p>}
          </div>
        </ConsoleDrawer>
      )}
    </>
  )
}
