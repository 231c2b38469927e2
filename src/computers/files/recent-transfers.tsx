import { useState } from 'react'
import { sendMessageOptimistic } from '@/core/chat/delivery'
import { formatByteSize } from '@/core/format/bytes'
import { inReadersWords } from '@/core/format/computer-words'
import { useTranslate } from '@/core/i18n'
import { useApp } from '@/core/stores/app'
import { Button } from '@/ui/button'
import { IconCheckCircle, IconClock } from '@/ui/icons'
import { fileTransferCardText, type TransferResult } from './transfer'

export function RecentTransfers({ transfers, employeeName }: { transfers: TransferResult[]; employeeName?: string }) {
  const t = useTranslate()
  return (
    <section className="kv-recent-transfers" aria-label={t('files.recent')}>
      <h2 className="kv-label-small">{t('files.recent')}</h2>
      <ul>
        {transfers.map((transfer) => (
          <TransferRow key={transfer.transferId} transfer={transfer} employeeName={employeeName} />
        ))}
      </ul>
    </section>
  )
}

function TransferRow({ transfer, employeeName }: { transfer: TransferResult; employeeName?: string }) {
  const t = useTranslate()
  const { fileName, relativePath, sizeBytes, badge, status } = transfer
  const conversationId = useApp((app) => app.selectedConversationId)
  const [isSent, setSent] = useState(false)

  function sendCard(to: string) {
    setSent(true)
    void sendMessageOptimistic(to, fileTransferCardText(transfer, employeeName))
  }

  return (
    <li data-status={status}>
      {status === 'completed' ? <IconCheckCircle /> : <IconClock />}
      <div>
        <b className="kv-cut">{fileName}</b>
        <small>{`${relativePath} · ${formatByteSize(sizeBytes)} · ${inReadersWords(badge)}`}</small>
      </div>
      {conversationId && (
        <Button size="small" disabled={isSent} onClick={() => sendCard(conversationId)}>
          {t(isSent ? 'files.cardSent' : 'files.sendCard')}
        </Button>
      )}
    </li>
  )
}
