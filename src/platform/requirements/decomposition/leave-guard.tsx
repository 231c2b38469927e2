import { useEffect, useEffectEvent, useState } from 'react'
import { holdPage } from '@/core/device/unsaved'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { InfoNote } from '@/ui/info-note'
import { blockConsoleNavigation } from '../../routing/navigation'
import { ErrorBanner } from '../../shared/widgets'
import type { Editor } from './use-decomposition'

const PLEASE_WAIT = '正在处理，请等待完成后再离开。'

export function LeaveGuard({ editor }: { editor: Editor }) {
  const { locked, conflict, error, setNotice } = editor
  const busy = !!editor.busy
  const [question, setQuestion] = useState<{ resolve(leave: boolean): void } | null>(null)
  // One that is replaced, or outlives the page, is answered "stay".
  useEffect(() => () => question?.resolve(false), [question])

  const ask = useEffectEvent(async () => {
    if (!busy) return new Promise<boolean>((resolve) => setQuestion({ resolve }))
    setNotice(PLEASE_WAIT)
    return false
  })
  useEffect(() => {
    if (!busy) setNotice((notice) => (notice === PLEASE_WAIT ? null : notice))
  }, [busy, setNotice])
  useEffect(() => {
    if (!locked) return
    const unblock = blockConsoleNavigation(() => ask())
    const release = holdPage(() => true)
    return () => {
      unblock()
      release()
    }
  }, [locked])

  if (!question) return null
  const answer = (leave: boolean) => {
    question.resolve(leave)
    setQuestion(null)
  }
  return (
    <ConsoleDrawer
      title="离开前保存拆解草稿？"
      busy={busy}
      footer={
        <>
          <Button data-autofocus disabled={busy} onClick={() => answer(false)}>
            继续编辑
          </Button>
          <Button variant="danger" disabled={busy} onClick={() => answer(true)}>
            放弃并离开
          </Button>
          <Button
            variant="primary"
            disabled={busy || conflict}
            onClick={async () => (await editor.save()) && answer(true)}
          >
            {busy ? '保存中…' : '保存并离开'}
          </Button>
        </>
      }
      onClose={() => answer(false)}
    >
      <p>拆解名称、岗位或条目分配有尚未保存的改动。</p>
      <ErrorBanner error={error} />
      {conflict && <InfoNote tone="warn">本页输入已保留，选择「继续编辑」可查看并处理版本冲突。</InfoNote>}
    </ConsoleDrawer>
  )
}
