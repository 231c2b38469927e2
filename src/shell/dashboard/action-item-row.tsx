import { useId } from 'react'
import type { ActionItem } from '@/core/api/company/dashboard'
import { useRelativeTime } from '@/core/format/use-time'
import { type Translate, useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { openBoardCard, openConversation, openEmployee } from '@/core/navigation/openers'
import type { Tone } from '@/core/rules/tone'
import { lookUp } from '@/core/rules/values'
import { PersonAvatar } from '@/ui/avatars/person-avatar'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { IconBriefcase, IconChatDots, IconClock, type IconComponent, IconWarning } from '@/ui/icons'

interface ActionView {
  tone: Tone
  Icon: IconComponent
  badge: string
  title: string
  meta: string
  button?: string
  open(): void
}

type Describe = (item: ActionItem, t: Translate, time: string) => ActionView

const ACTION_VIEWS: Record<ActionItem['kind'], Describe> = {
  assigned_work: ({ work }, t, time) => ({
    tone: 'blue',
    Icon: IconBriefcase,
    badge: t('dash.action.assigned'),
    title: work?.title ?? '',
    meta: t('dash.action.assignedMeta', { board: work?.boardTitle ?? '', time }),
    open: () => work && openBoardCard(work.boardId, work.cardId),
  }),
  awaiting_reply: ({ agent, conversation, unreadCount }, t) => ({
    tone: 'amber',
    Icon: IconChatDots,
    badge: t('dash.action.awaiting'),
    title:
      conversation?.kind === 'direct'
        ? t('dash.action.awaitingDirect', { agent: agent?.name ?? '' })
        : t('dash.action.awaitingTitle', { agent: agent?.name ?? '', conversation: conversation?.title ?? '' }),
    meta: t('dash.action.awaitingMeta', { n: unreadCount ?? 0 }),
    button: t('dash.action.reply'),
    open: () => conversation && openConversation(conversation.id),
  }),
  run_failed: ({ agent, failedRuns }, t, time) => ({
    tone: 'red',
    Icon: IconWarning,
    badge: t('dash.action.failed'),
    title: t('dash.action.failedTitle', { agent: agent?.name ?? '', n: failedRuns ?? 0 }),
    meta: time,
    open: () => agent && openEmployee(agent.id),
  }),
  dispatch_failed: ({ event }, t, time) => ({
    tone: 'red',
    Icon: IconClock,
    badge: t('dash.action.failed'),
    title: t('dash.action.dispatchTitle', { title: event?.title ?? '' }),
    meta: time,
    open: () => useKovraNav.getState().go({ name: 'calendar' }),
  }),
}

export function ActionItemRow({ item }: { item: ActionItem }) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const titleId = useId()
  const describe = lookUp(ACTION_VIEWS, item.kind) ?? ACTION_VIEWS.assigned_work
  const { tone, Icon, badge, title, meta, button = t('dash.action.view'), open } = describe(item, t, ago(item.at))
  return (
    <li className="kv-row kv-task">
      {item.agent && item.kind !== 'run_failed' ? (
        <PersonAvatar person={item.agent} size={34} showStatus={false} />
      ) : (
        <span className={`kv-tile kv-tone-${tone}`}>
          <Icon />
        </span>
      )}
      <span className="kv-row-main">
        <span id={titleId} className="kv-row-title line-clamp-2">
          {title}
        </span>
        <span className="kv-row-meta">{meta}</span>
      </span>
      <span className="kv-actions">
        <Badge tone={tone}>{badge}</Badge>
        <Button size="small" aria-describedby={titleId} onClick={open}>
          {button}
        </Button>
      </span>
    </li>
  )
}
