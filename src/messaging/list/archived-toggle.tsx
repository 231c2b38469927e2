import type { ComponentProps } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { useConversations } from '@/core/stores/conversations'
import { IconChevronRight } from '@/ui/icons'

/** The archived groups are fetched only while their fold is open, so only then is there a `count` to show. */
export function ArchivedToggle({ count, ...button }: { count: number } & ComponentProps<'button'>) {
  const t = useBaseTranslate()
  const open = useConversations((conversations) => conversations.includeArchived)
  const toggle = () => useConversations.getState().setIncludeArchived(!open)
  return (
    <div className="kv-fold">
      <button type="button" aria-expanded={open} onClick={toggle} {...button}>
        <IconChevronRight />
        {open ? t('convo.archivedGroupsCount', { n: count }) : t('convo.archivedGroups')}
      </button>
    </div>
  )
}
