import type { ReactNode } from 'react'
import { extendedApi } from '@/core/api/extended'
import { type Conversation, isArchivedGroup } from '@/core/chat/conversation'
import { useTranslate } from '@/core/i18n'
import { findConversation, useConversations } from '@/core/stores/conversations'
import { Button } from '@/ui/button'
import { IconArchive } from '@/ui/icons'
import { useRequest } from '@/ui/use-request'
import { type ReportFailure, runGroupAction, useGroupAdminView } from './group-admin'
import './gates.css'

interface GroupReadOnlyBannerProps {
  conversationId: string
  report?: ReportFailure
  children: ReactNode
}

/** Stands in the composer's place in an archived group. */
export function GroupReadOnlyBanner({ conversationId, report, children }: GroupReadOnlyBannerProps) {
  const archived = useConversations(() => {
    const row = findConversation(conversationId)
    return row && isArchivedGroup(row) ? row : null
  })
  return archived ? <ReadOnlyNote key={archived.id} group={archived} report={report} /> : children
}

function ReadOnlyNote({ group, report }: { group: Conversation; report?: ReportFailure }) {
  const t = useTranslate()
  const { view } = useGroupAdminView(group.id)
  const { busy, run } = useRequest()
  const restore = () => run(() => runGroupAction(() => extendedApi.archiveGroup(group.id, false), report))
  const ownReason = view?.archivedBy === 'system' ? 'grp.readOnly.ownSystem' : 'grp.readOnly.own'

  return (
    <div className="kovra-shell kv-gate">
      <IconArchive />
      <p role="status">
        {group.archivedAt ? t(ownReason) : t('grp.readOnly.project', { name: group.projectName ?? '' })}
      </p>
      {group.archivedAt && view?.canManage && (
        <Button size="small" busy={busy} onClick={restore}>
          {t(busy ? 'grp.restoring' : 'grp.restore')}
        </Button>
      )}
    </div>
  )
}
