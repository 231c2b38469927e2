import { useEffect, useRef, useState } from 'react'
import { Badge } from '@/ui/badge'
import { Button, Spinner } from '@/ui/button'
import { IconSparkles, IconWarning } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { EmptyState } from '@/ui/states'
import { useLatest } from '@/ui/use-latest'
import { useComeback } from '../channels/use-comeback'
import { WorkspaceSession, type WorkspaceView } from './workspace-session'
import './ai-workspace.css'

interface AiWorkspaceFrameProps {
  computerId: string
  agentId?: string
  canControl: boolean
  initialThreadId?: string
  onActiveThreadChange(threadId: string | null): void
  onFallbackTerminal?(): void
}

export function AiWorkspaceFrame(props: AiWorkspaceFrameProps) {
  const { computerId, agentId, canControl, initialThreadId: threadId, onFallbackTerminal } = props
  const [view, setView] = useState<WorkspaceView>({ phase: 'loading' })
  const [reconnects, setReconnects] = useState(0)
  const frame = useRef<HTMLIFrameElement>(null)
  const session = useRef<WorkspaceSession>(null)
  const onThread = useLatest(props.onActiveThreadChange)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each reconnect starts afresh
  useEffect(() => {
    const started = new WorkspaceSession({
      computerId,
      agentId,
      canControl,
      threadId,
      frameWindow: () => frame.current?.contentWindow,
      onView: setView,
      onThread: (id) => onThread.current(id),
    })
    session.current = started
    return () => started.stop()
  }, [computerId, agentId, canControl, threadId, onThread, reconnects])

  const reconnect = () => setReconnects(reconnects + 1)
  useComeback(computerId, () => 'message' in view && reconnect())

  const waysOn = (
    <>
      <Button onClick={reconnect}>重新连接</Button>
      {onFallbackTerminal && <Button onClick={onFallbackTerminal}>切换至协同终端</Button>}
    </>
  )

  return (
    <div className="kv-ai-workspace" lang="zh-CN">
      {view.phase === 'loading' && <EmptyState icon={<Spinner />}>正在通过珂沃安全隧道连接 AI 工作台…</EmptyState>}
      {'message' in view && (
        <EmptyState icon={view.phase === 'error' ? <IconWarning /> : <IconSparkles />} action={waysOn}>
          <p role="alert">{view.message || 'AI 工作台暂不可用'}</p>
        </EmptyState>
      )}
      {view.phase === 'ready' && (
        <>
          {view.mode === 'view' && (
            <InfoNote tone="warn">只读观看模式（已由珂沃权限自动限制为只读令牌，需接管电脑控制权后方可操作）</InfoNote>
          )}
          <iframe
            key={view.address}
            ref={frame}
            title="珂沃 AI 工作台"
            src={view.address}
            allow="clipboard-read; clipboard-write"
            onLoad={() => session.current?.markUiReady()}
          />
          {!view.uiReady && <EmptyState icon={<Spinner />}>正在加载员工电脑上的 AI 工作台…</EmptyState>}
          {view.uiReady && view.direct && (
            <Badge tone="green" dot compact title="文件、图片与视频流量已通过 WebRTC P2P 直连员工电脑">
              P2P 直连{view.direct.rttMs !== null && ` · ${view.direct.rttMs}ms`}
            </Badge>
          )}
        </>
      )}
    </div>
  )
}
