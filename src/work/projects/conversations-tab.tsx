import { useState } from 'react'
import { api } from '@/core/api'
import { errorMessage } from '@/core/errors'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openConversation } from '@/core/navigation/openers'
import { Slot } from '@/core/registry'
import { useConversations } from '@/core/stores/conversations'
import { errorCode } from '@/core/transport/api-error'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { FieldError } from '@/ui/forms/form-field'
import { IconMessage, IconPlus } from '@/ui/icons'
import { EmptyState } from '@/ui/states'
import { useRequest } from '@/ui/use-request'
import type { ProjectProps } from './project-parts'

export function ProjectConversationsTab({ data: { project, conversations }, onChanged }: ProjectProps) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const [attaching, setAttaching] = useState(false)
  const [creating, setCreating] = useState(false)
  const free = useConversations(({ list }) => list).filter(
    ({ kind, projectId, archivedAt }) => kind === 'group' && !projectId && !archivedAt,
  )
  const { busy, error, run } = useRequest((failure) =>
    errorCode(failure) === 'project_archived' || /project is archived/i.test(errorMessage(failure))
      ? t('proj.attachArchived')
      : errorMessage(failure),
  )
  const isActive = project.status !== 'archived'

  async function attach(conversationId: string) {
    await api.attachProject(conversationId, project.id).finally(onChanged)
    setAttaching(false)
    void useConversations.getState().reload()
  }
  function endCreating() {
    setCreating(false)
    onChanged()
  }

  const actions = (
    <>
      <Button size="small" aria-expanded={attaching} onClick={() => setAttaching(!attaching)}>
        {t('proj.addConversation')}
      </Button>
      <Button size="small" variant="primary" icon={<IconPlus />} onClick={() => setCreating(true)}>
        {t('proj.newConversation')}
      </Button>
    </>
  )
  return (
    <Card>
      <CardHead title={t('proj.tab.conversations')} extra={isActive && actions} />
      {error && <FieldError>{error}</FieldError>}
      {isActive && attaching && (
        <div className="kv-note mb-2">
          <p>{t(free.length ? 'proj.addConversationHint' : 'proj.addConversationEmpty')}</p>
          <div className="kv-actions">
            {free.map(({ id, title }) => (
              <Button key={id} size="small" icon={<IconPlus />} disabled={busy} onClick={() => run(() => attach(id))}>
                {title}
              </Button>
            ))}
          </div>
        </div>
      )}
      {conversations.length === 0 && <EmptyState icon={<IconMessage />}>{t('proj.conversationsEmpty')}</EmptyState>}
      {conversations.map(({ id, title, memberCount, updatedAt, unreadCount }) => (
        <button key={id} type="button" className="kv-row kv-row-flush" onClick={() => openConversation(id)}>
          <span className="kv-tile kv-tone-blue">
            <IconMessage />
          </span>
          <span className="kv-row-main">
            <span className="kv-row-title kv-cut">{title}</span>
            <span className="kv-row-meta">{t('proj.conversationMeta', { n: memberCount, time: ago(updatedAt) })}</span>
          </span>
          {unreadCount > 0 && <Badge tone="red">{t('proj.unread', { n: unreadCount })}</Badge>}
        </button>
      ))}
      {creating && <Slot name="CreateGroupDialog" props={{ initialProjectId: project.id, onClose: endCreating }} />}
    </Card>
  )
}
