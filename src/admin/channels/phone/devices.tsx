import type { ReactNode } from 'react'
import type { PhoneBoard, PhoneDevice, PhoneGrant, PhoneOverview, PhoneUseInfo } from '@/core/api/channels/phone'
import { dotted } from '@/core/rules/lists'
import { boardModelLabel, iosAutomationModeLabel, phoneDeviceStatus, phoneUseState } from '@/core/rules/phone/labels'
import { boardReadinessText, isBoardBindable, isDeviceReady } from '@/core/rules/phone/setup'
import type { Tone } from '@/core/rules/tone'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { IconPhone, IconPlus, IconRefresh, IconUser } from '@/ui/icons'
import { EmptyState } from '@/ui/states'
import { computerNameOf, type OpenDialog } from './parts'

const systemOf = ({ phoneOs }: PhoneDevice | PhoneBoard) => phoneOs && (phoneOs === 'ios' ? 'iPhone' : 'Android')

export function PhoneDeviceList(props: { overview: PhoneOverview; open: OpenDialog; refresh(): void }) {
  const { overview, open, refresh } = props
  const { devices, unboundBoards } = overview
  return (
    <section className="kv-phones-devices">
      <CardHead
        title="手机设备"
        extra={
          <Button size="small" icon={<IconRefresh />} onClick={refresh}>
            刷新
          </Button>
        }
      />
      {devices.length + unboundBoards.length === 0 && (
        <Card>
          <EmptyState
            icon={<IconPhone />}
            hint="把话机板插到员工专属电脑上，按板上的配对键连接手机。话机板上线后会出现在这里。"
          >
            还没有手机设备
          </EmptyState>
        </Card>
      )}
      <div className="kv-channel-pairs">
        {devices.map((device) => (
          <PhoneDeviceCard key={device.id} device={device} open={open} />
        ))}
        {unboundBoards.map((board) => (
          <NewBoardCard key={`${board.computerId}:${board.boardIdHash}`} board={board} open={open} />
        ))}
      </div>
    </section>
  )
}

interface HeadlineProps {
  title: string
  state: { label: string; tone: Tone }
  details: ReactNode
  children: ReactNode
}

/** A name with its state and its details; the children are buttons. */
function Headline({ title, state, details, children }: HeadlineProps) {
  return (
    <div className="kv-phones-headline">
      <div className="kv-badges">
        <b className="kv-label">{title}</b>
        <Badge tone={state.tone} dot compact>
          {state.label}
        </Badge>
      </div>
      <div className="flex">{children}</div>
      <p className="kv-row-meta">{details}</p>
    </div>
  )
}

function BoardModelText({ model }: { model?: string }) {
  const { label, test } = boardModelLabel(model)
  return (
    <>
      {` · ${label}`}
      {test && <span className="kv-text-amber">（测试型号）</span>}
    </>
  )
}

const NextStep = ({ tone, text }: { tone?: Tone; text: string }) => (
  <p className={tone === 'red' ? 'kv-text-red' : 'kv-text-amber'}>{text}</p>
)

function PhoneDeviceCard({ device, open }: { device: PhoneDevice; open: OpenDialog }) {
  const { label, lineLast4, carrier, report, grant, use } = device
  const state = phoneDeviceStatus(device.status)
  const isReady = isDeviceReady(device)
  const details = (
    <>
      {dotted(computerNameOf(device), lineLast4 && `尾号 ${lineLast4}`, carrier, systemOf(device))}
      {report && <BoardModelText model={report.hardwareModel} />}
    </>
  )
  return (
    <article aria-label={label} className="kv-card kv-card-pad kv-phones-device" data-ready={isReady}>
      <Headline title={label} state={state} details={details}>
        <Button size="small" variant="ghost" onClick={() => open({ kind: 'rename', device })}>
          改名
        </Button>
        <Button size="small" variant="ghost" onClick={() => open({ kind: 'unbind', device })}>
          解绑
        </Button>
      </Headline>
      {!isReady && <NextStep tone={state.tone} text={device.next} />}
      <div className="kv-note kv-phones-grant">
        {grant ? <Grantee grant={grant} canOperate={Boolean(use)} /> : <span>还没有授权给数字员工</span>}
        <Button
          size="small"
          {...(!grant && { variant: 'primary', icon: <IconPlus /> })}
          onClick={() => open({ kind: 'grant', device })}
        >
          {grant ? '修改授权' : '授权给员工'}
        </Button>
      </div>
      {use && <PhoneUseStatus use={use} onSettings={() => open({ kind: 'use', device })} />}
    </article>
  )
}

const GrantChip = ({ tone = 'gray', children }: { tone?: 'blue' | 'gray'; children: string }) => (
  <Badge tone={tone} compact>
    {children}
  </Badge>
)

function Grantee({ grant, canOperate }: { grant: PhoneGrant; canOperate: boolean }) {
  const { callEnabled, monthlyMinuteCap: cap } = grant
  return (
    <div className="grid gap-1">
      <span className="flex items-center gap-1">
        <IconUser size={14} />
        <b>{grant.agentName || grant.agentId}</b>
        {!callEnabled && '（打电话未开启）'}
      </span>
      <span className="kv-badges empty:hidden">
        {callEnabled && (
          <>
            <GrantChip tone="blue">{grant.numberScope === 'any' ? '任意号码' : '白名单号码'}</GrantChip>
            <GrantChip tone="blue">{grant.approvalMode === 'allowlist_auto' ? '免审批' : '每通审批'}</GrantChip>
            <GrantChip>{`单通 ${Math.round(grant.maxCallSeconds / 60)} 分钟`}</GrantChip>
            {cap !== null && <GrantChip>{`每月 ${cap} 分钟`}</GrantChip>}
          </>
        )}
        {canOperate && grant.useEnabled && (
          <GrantChip tone="blue">{`可操作手机 · ${grant.useApps?.length ?? 0} 个 App`}</GrantChip>
        )}
      </span>
    </div>
  )
}

function PhoneUseStatus({ use, onSettings }: { use: PhoneUseInfo; onSettings(): void }) {
  const { status, driver, report, next, warning } = use
  const state = phoneUseState(status)
  const details = dotted(
    report?.iosVersion && `iOS ${report.iosVersion}`,
    `操作方式：${iosAutomationModeLabel(driver)}`,
    driver === 'auto' && report?.driver && `当前用${iosAutomationModeLabel(report.driver)}`,
  )
  return (
    <>
      <Headline title="手机操作" state={state} details={details}>
        <Button size="small" variant="ghost" onClick={onSettings}>
          操作设置
        </Button>
      </Headline>
      {status !== 'use_ready' && <NextStep tone={state.tone} text={next} />}
      {warning && <NextStep text={warning} />}
    </>
  )
}

function NewBoardCard({ board, open }: { board: PhoneBoard; open: OpenDialog }) {
  const bindable = isBoardBindable(board)
  const details = (
    <>
      {dotted(`接在 ${computerNameOf(board)}`, systemOf(board))}
      <BoardModelText model={board.hardwareModel} />
    </>
  )
  return (
    <article aria-label="新的话机板" className="kv-card kv-card-pad kv-phones-device kv-phones-board">
      <Headline
        title="新的话机板"
        state={bindable ? { label: '待绑定', tone: 'green' } : { label: '还不能绑定', tone: 'amber' }}
        details={details}
      >
        <Button size="small" variant="primary" disabled={!bindable} onClick={() => open({ kind: 'bind', board })}>
          绑定为设备
        </Button>
      </Headline>
      <p className="kv-secondary">{boardReadinessText(board)}</p>
    </article>
  )
}
