import { type ComponentProps, useState } from 'react'
import type { Conversation } from '@/core/chat/conversation'
import type { Participant } from '@/core/chat/participant'
import { useBaseTranslate } from '@/core/i18n'
import { AvatarStack } from '@/ui/avatars/avatar'
import { IconPen } from '@/ui/icons'
import { ConversationAvatar } from '../list/conversation-avatar'
import { InlineField } from '../page/header/inline-field'
import { saveTitle, saveTopic } from '../page/header/quick-edits'

export function GroupHero({ group, members }: { group: Conversation; members: Participant[] }) {
  const t = useBaseTranslate()
  const agents = members.filter(({ kind }) => kind === 'agent')
  return (
    <div className="kv-phone-hero" data-kind="group">
      {agents.length > 0 ? (
        <AvatarStack ps={agents} size={64} max={5} />
      ) : (
        <ConversationAvatar conversation={group} size={80} />
      )}
      <h2>
        <EditableText
          value={group.title}
          hint={t('mobchat.tapToRename')}
          maxLength={80}
          onCommit={(title) => saveTitle(group, title)}
        />
      </h2>
      <p>
        {members.length} {t(members.length === 1 ? 'mobchat.memberOne' : 'mobchat.memberMany')}
        {agents.length > 0 &&
          ` · ${agents.length} ${t(agents.length === 1 ? 'mobchat.agentOne' : 'mobchat.agentMany')}`}
      </p>
      <EditableText
        value={group.topic ?? ''}
        hint={t('mobchat.tapToEditTopic')}
        emptyText={t('mobchat.addTopic')}
        placeholder={t('mobchat.topicPlaceholder')}
        maxLength={200}
        onCommit={(topic) => saveTopic(group, topic)}
      />
    </div>
  )
}

interface EditableTextProps extends Omit<ComponentProps<typeof InlineField>, 'onClose'> {
  hint: string
  emptyText?: string
}

function EditableText({ hint, emptyText, ...field }: EditableTextProps) {
  const [editing, setEditing] = useState(false)
  if (editing) return <InlineField {...field} aria-label={hint} onClose={() => setEditing(false)} />
  return (
    <button type="button" className="kv-phone-editable" title={hint} onClick={() => setEditing(true)}>
      {field.value || emptyText}
      {field.value && <IconPen />}
    </button>
  )
}
