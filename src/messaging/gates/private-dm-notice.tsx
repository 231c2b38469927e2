import { useState } from 'react'
import type { PrivateDmNotice as PrivateDmPolicy } from '@/core/api/chat/groups'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { readStored, writeStored } from '@/core/storage'
import { findConversation, useConversations } from '@/core/stores/conversations'
import { useFeatureFlag } from '@/core/stores/features'
import { Button } from '@/ui/button'
import { IconInfo } from '@/ui/icons'
import './gates.css'

const dmNoticeTextKey = ({ split }: PrivateDmPolicy) => (split ? 'dm.notice.split' : 'dm.notice.notSplit')

/** One for each text: whoever dismissed the one has yet to read the other. */
const dmNoticeStorageKey = (conversationId: string, { split }: PrivateDmPolicy) =>
  `kovra:dm-notice:${conversationId}:${split ? 'split' : 'not-split'}`

interface PrivateDmNoticeProps {
  conversationId: string | null
  variant?: 'desktop' | 'mobile'
}

/** Says how a private chat with a digital employee is held apart from its other conversations. */
export function PrivateDmNotice({ conversationId, variant = 'desktop' }: PrivateDmNoticeProps) {
  const t = useTranslate()
  const hasMemory = useFeatureFlag('kovra_private_dm_memory')
  const hasSessions = useFeatureFlag('kovra_private_dm_sessions')
  const isDirect = useConversations(() => findConversation(conversationId)?.kind === 'direct')
  const id = hasMemory && hasSessions && isDirect ? conversationId : null
  const policy = useResource(id, () => extendedApi.privateDmNotice(id ?? '')).data
  const [dismissedKey, setDismissedKey] = useState<string>()

  if (!id || !policy?.show) return null
  const storageKey = dmNoticeStorageKey(id, policy)
  if (dismissedKey === storageKey || readStored(storageKey) === '1') return null

  function dismiss() {
    writeStored(storageKey, '1')
    setDismissedKey(storageKey)
  }

  return (
    <div role="note" className="kovra-shell kv-gate kv-dm-notice" data-variant={variant}>
      <IconInfo />
      <p>{t(dmNoticeTextKey(policy))}</p>
      <Button variant="ghost" size="small" onClick={dismiss}>
        {t('dm.notice.dismiss')}
      </Button>
    </div>
  )
}
