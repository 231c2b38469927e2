import { useEffect, useState } from 'react'
import { formatByteSize } from '@/core/format/bytes'
import { sumOf } from '@/core/rules/lists'
import type { Slots } from '@/core/slots'
import { Button, IconButton } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { IconClose, IconMonitor } from '@/ui/icons'
import { dropOnComputer, forgetChatDrop, shownBanners, useChatDrops } from './chat-drops'
import { TransferMeter } from './transfer-meter'
import './drop-banner.css'

/** Offers an employee's work computer for the files that the chat can't take. */
export function ComputerDropBanner(offer: Slots['ComputerDropBanner']) {
  const { draftKey, agents, chatMaxBytes, onSettled } = offer
  const [chosenId, setChosenId] = useState<string>()
  const drop = useChatDrops((drops) => drops[draftKey])
  useEffect(() => {
    shownBanners.add(draftKey)
    return () => void shownBanners.delete(draftKey)
  }, [draftKey])
  const busy = drop !== undefined && !drop.error
  const candidates = busy ? drop.candidates : offer.candidates
  const waiting = offer.candidates.length - candidates.length
  const agent = agents.find(({ id }) => id === (chosenId ?? drop?.agentId)) ?? agents[0]
  const [first] = candidates
  if (!agent || !first) return null

  function dismiss() {
    forgetChatDrop(draftKey)
    onSettled(candidates)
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
          <IconButton label="关闭" onClick={dismiss}>
            <IconClose />
          </IconButton>
        )}
      </header>
      {busy && drop.current && <TransferMeter {...drop.current} />}
      {waiting > 0 && <p role="status">{`另有 ${waiting} 个文件，传完这批后可继续发送`}</p>}
      {drop?.error && <FieldError>{drop.error}</FieldError>}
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
          <Button size="small" variant="ghost" onClick={dismiss}>
            取消
          </Button>
        )}
        <Button size="small" variant="primary" busy={busy} onClick={() => dropOnComputer(offer, agent, candidates)}>
          {busy ? '传输中…' : `直传到「${agent.name}」的工作电脑`}
        </Button>
      </footer>
    </section>
  )
}
