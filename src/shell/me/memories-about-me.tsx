import { useId, useState } from 'react'
import type { MemoryAboutMe } from '@/core/api/account/me'
import { extendedApi } from '@/core/api/extended'
import { formatDate } from '@/core/format/time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { IconEye } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { askConfirmation } from '@/ui/layers/prompts'
import { Loaded } from '@/ui/loaded'
import { EmptyState } from '@/ui/states'
import { useRequest } from '@/ui/use-request'
import './me.css'

export function MemoriesAboutMe({ onClose }: { onClose(): void }) {
  const t = useTranslate()
  const memories = useResource('memories-about-me', extendedApi.memoriesAboutMe)
  // The list that follows a deletion may be slow or fail; what was deleted is gone all the same.
  const [forgotten, setForgotten] = useState<string[]>([])

  async function forget(memory: MemoryAboutMe) {
    await extendedApi.deleteMemory(memory.agentId, memory.path)
    setForgotten((keys) => [...keys, keyOf(memory)])
    memories.reload()
  }

  return (
    <ModalDialog title={t('mem.aboutMe.title')} subtitle={t('mem.aboutMe.intro')} width={560} onClose={onClose}>
      <Loaded resource={memories} rows={3}>
        {({ items, onComputers }) => (
          <>
            <MemoryList items={items.filter((memory) => !forgotten.includes(keyOf(memory)))} onForget={forget} />
            {onComputers > 0 && <InfoNote>{t('mem.aboutMe.onComputers', { n: onComputers })}</InfoNote>}
          </>
        )}
      </Loaded>
    </ModalDialog>
  )
}

const keyOf = ({ agentId, path }: MemoryAboutMe) => `${agentId} ${path}`

type Forget = (memory: MemoryAboutMe) => Promise<void>

function MemoryList({ items, onForget }: { items: MemoryAboutMe[]; onForget: Forget }) {
  const t = useTranslate()
  if (items.length === 0) return <EmptyState icon={<IconEye />}>{t('mem.aboutMe.empty')}</EmptyState>
  const employees = new Map(items.map(({ agentId, agentName }) => [agentId, agentName]))
  return (
    <div className="kv-my-memories kv-scroll">
      {[...employees].map(([agentId, name]) => (
        <section key={agentId}>
          <h3 className="kv-row-title">{name}</h3>
          {items
            .filter((memory) => memory.agentId === agentId)
            .map((memory) => (
              <MemoryRow key={memory.path} memory={memory} onForget={onForget} />
            ))}
        </section>
      ))}
    </div>
  )
}

function MemoryRow({ memory, onForget }: { memory: MemoryAboutMe; onForget: Forget }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const bodyId = useId()
  const { busy, error, run } = useRequest()
  const title = memory.source.conversationTitle

  async function remove() {
    const question = { message: t('mem.deleteConfirm'), confirmLabel: t('mem.delete'), destructive: true }
    if (await askConfirmation(question)) await run(() => onForget(memory))
  }

  return (
    <div className="kv-my-memory">
      <div className="kv-row-main">
        <p id={bodyId}>{memory.body}</p>
        <span className="kv-row-meta">
          {formatDate(memory.updatedAt, locale)}
          {title && ` · ${t('mem.from', { title })}`}
        </span>
        {error && <FieldError>{t('mem.failed', { error })}</FieldError>}
      </div>
      <Button size="small" variant="ghost-danger" aria-describedby={bodyId} busy={busy} onClick={remove}>
        {t('mem.delete')}
      </Button>
    </div>
  )
}
