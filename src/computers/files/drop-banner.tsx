import { useState } from 'react'
import { sendMessageOptimistic } from '@/core/chat/delivery'
import { errorMessage } from '@/core/errors'
import { formatByteSize } from '@/core/format/bytes'
import { sumOf } from '@/core/rules/lists'
import { rememberContext } from '@/core/session/session'
import type { Slots } from '@/core/slots'
import { Button, IconButton } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { IconClose, IconMonitor } from '@/ui/icons'
import { useAction } from '@/ui/use-action'
import { sendFileToComputer } from './send-file'
import { fileTransferCardText, type TransferProgress } from './transfer'
import { TransferMeter } from './transfer-meter'
import './drop-banner.css'

/** Offers an employee's work computer for the files that the chat can't take. */
export function ComputerDropBanner(props: Slots['ComputerDropBanner']) {
  const { conversationId, agents, candidates, chatMaxBytes, onDismiss, onCompleted } = props
  const [chosenId, setChosenId] = useState<string>()
  const [sending, setSending] = useState<{ title: string; progress: TransferProgress }>()
  const { busy, error, run } = useAction((failure) => errorMessage(failure) || '传输到员工工作电脑失败')
  const agent = agents.find(({ id }) => id === chosenId) ?? agents[0]
  const [first] = candidates
  if (!agent || !first) return null

  const send = async () => {
    const isSameContext = rememberContext()
    const cards = []
    for (const { file } of candidates) {
      const onProgress = (progress: TransferProgress) => setSending({ title: file.name, progress })
      const to = { computerId: agent.computerId, agentId: agent.id, conversationId }
      cards.push(
        fileTransferCardText(await sendFileToComputer({ ...to, file, plane: 'chat_drop', onProgress }), agent.name),
      )
    }
    if (isSameContext()) void sendMessageOptimistic(conversationId, cards.join('\n\n'))
    onCompleted()
  }

  const size = formatByteSize(sumOf(candidates, ({ file }) => file.size))
  const what =
    candidates.length > 1 ? `共 ${candidates.length} 个文件（合计 ${size}）` : `${first.file.name}（${size}）`
  const headline = candidates.some(({ reason }) => reason === 'too_large')
    ? `文件超出当前聊天上限（${formatByteSize(chatMaxBytes)}），可直接发到员工工作电脑`
    : '该文件格式更适合直接发到员工工作电脑处理'

  return (
    <section className="kv-drop-banner" lang="zh-CN" aria-label={headline}>
      <header>
        <IconMonitor />
        <div>
          <b>{headline}</b>
          <p>{what} · 优先点对点直连，网络受限时自动切换「安全中转（自动加密）」</p>
        </div>
        {!busy && (
          <IconButton label="关闭" onClick={onDismiss}>
            <IconClose />
          </IconButton>
        )}
      </header>
      {sending && <TransferMeter {...sending} />}
      {error && <FieldError>{error}</FieldError>}
      <footer>
        {agents.length > 1 ? (
          <span>
            目标员工：
            <Select
              ariaLabel="目标员工"
              inputSize="sm"
              options={agents.map(({ id, name }) => ({ value: id, label: name }))}
              value={agent.id}
              disabled={busy}
              onValueChange={setChosenId}
            />
          </span>
        ) : (
          <span>将落入「{agent.name}」的隔离收件箱并发送引用卡</span>
        )}
        {!busy && (
          <Button size="small" variant="ghost" onClick={onDismiss}>
            取消
          </Button>
        )}
        <Button size="small" variant="primary" busy={busy} onClick={() => run(send).then(() => setSending(undefined))}>
          {busy ? '传输中…' : `直传到「${agent.name}」的工作电脑`}
        </Button>
      </footer>
    </section>
  )
}
