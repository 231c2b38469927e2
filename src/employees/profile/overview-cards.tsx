import type { ReactNode } from 'react'
import type { AgentOverview, RecentResult } from '@/core/api/employees/employees'
import { useRelativeTime } from '@/core/format/use-time'
import { type Translate, useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { openBoardCard, openConversation, openDocument } from '@/core/navigation/openers'
import { toolLabel } from '@/core/rules/chat/tools'
import { dotted } from '@/core/rules/lists'
import type { Tone } from '@/core/rules/tone'
import { Badge } from '@/ui/badge'
import { Card } from '@/ui/card'
import { ColorSwatch } from '@/ui/color-swatch'
import { IconCalendar, IconCheck, IconColumns, IconDocument, IconMessage } from '@/ui/icons'
import { EmptyState } from '@/ui/states'
import { Hint, PlainRowText, Section } from '../parts'

const EMPLOYEE_PERMISSION_ROWS = [
  ['chat', IconMessage],
  ['work', IconColumns],
  ['docs', IconDocument],
  ['calendar', IconCalendar],
] as const

export function OverviewCards({ overview }: { overview: AgentOverview }) {
  const t = useTranslate()
  const { currentWork, capabilities, recentResults, projects } = overview
  return (
    <Card className="kv-profile-halves">
      <Section bare title={t('emp.currentWork')}>
        {currentWork.length === 0 && <EmptyState>{t('emp.currentWorkEmpty')}</EmptyState>}
        <div className="kv-flush">
          {currentWork.map(({ cardId, boardId, title, project, boardTitle, status }) => (
            <button key={cardId} type="button" className="kv-row" onClick={() => openBoardCard(boardId, cardId)}>
              <PlainRowText title={title} meta={dotted(project?.name, boardTitle)} />
              <Badge tone={status === 'doing' ? 'blue' : 'gray'}>{t(`work.status.${status}`)}</Badge>
            </button>
          ))}
        </div>
      </Section>
      <Section bare title={t('emp.capabilities')}>
        {capabilities.length === 0 && <Hint>{t('emp.capabilitiesEmpty')}</Hint>}
        <p className="kv-badges">
          {capabilities.map((tool) => (
            <Badge key={tool} tone="blue">
              {toolLabel(tool, t)}
            </Badge>
          ))}
        </p>
      </Section>
      <Section bare title={t('emp.results')}>
        {recentResults.length === 0 && <EmptyState>{t('emp.resultsEmpty')}</EmptyState>}
        <div className="kv-flush kv-profile-results">
          {recentResults.map((result) => {
            const look = resultLook(t, result)
            return look && <RecentResultRow key={`${result.kind}:${result.at}:${look.id}`} at={result.at} {...look} />
          })}
        </div>
      </Section>
      <Section bare title={t('emp.permissions')}>
        <ul className="kv-flush">
          {EMPLOYEE_PERMISSION_ROWS.map(([key, Icon]) => (
            <li key={key} className="kv-row">
              <Icon />
              <PlainRowText title={t(`emp.perm.${key}`)} meta={t(`emp.perm.${key}Sub`)} />
              <Badge tone="green" compact>
                <IconCheck />
                {t('emp.granted')}
              </Badge>
            </li>
          ))}
        </ul>
        <Hint>{t('emp.permissionsHint')}</Hint>
      </Section>
      <Section bare title={t('emp.projects')} className="col-span-full">
        {projects.length === 0 && <Hint>{t('emp.projectsEmpty')}</Hint>}
        <div className="kv-flush kv-profile-projects">
          {projects.map(({ id, name, color, description }) => (
            <button
              key={id}
              type="button"
              className="kv-row"
              onClick={() => useKovraNav.getState().go({ name: 'project', projectId: id, tab: 'overview' })}
            >
              <ColorSwatch color={color} size={14} />
              <PlainRowText title={name} meta={description || '—'} />
            </button>
          ))}
        </div>
      </Section>
    </Card>
  )
}

interface ResultLook {
  id: string
  tone: Tone
  icon: ReactNode
  title: string
  meta: string
  open(): void
}

/** None for a kind that only a newer server knows. */
function resultLook(t: Translate, result: RecentResult): ResultLook | undefined {
  switch (result.kind) {
    case 'work_done': {
      const { title, boardTitle, boardId, cardId } = result.work
      return {
        id: cardId,
        tone: 'green',
        icon: <IconColumns />,
        title,
        meta: dotted(t('emp.result.workDone'), boardTitle),
        open: () => openBoardCard(boardId, cardId),
      }
    }
    case 'document':
      return {
        ...result.document,
        tone: 'blue',
        icon: <IconDocument />,
        meta: t('emp.result.document'),
        open: () => openDocument(result.document.id),
      }
    case 'message': {
      const { excerpt, messageId, conversation } = result
      const meta =
        conversation.kind === 'direct'
          ? t('emp.result.messageDirect')
          : t('emp.result.message', { conversation: conversation.title ?? '' })
      return {
        id: messageId,
        tone: 'purple',
        icon: <IconMessage />,
        title: excerpt,
        meta,
        open: () => openConversation(conversation.id, messageId),
      }
    }
  }
}

function RecentResultRow({ at, tone, icon, title, meta, open }: ResultLook & { at: string }) {
  const ago = useRelativeTime()
  return (
    <button type="button" className="kv-row" onClick={open}>
      <span className={`kv-tile kv-tone-${tone}`}>{icon}</span>
      <PlainRowText title={title} meta={meta} />
      <span className="kv-row-meta">{ago(at)}</span>
    </button>
  )
}
