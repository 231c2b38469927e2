import { api } from '@/core/api'
import type { Project } from '@/core/api/work/projects'
import { unreadTotal } from '@/core/chat/conversation'
import {
  CONVERSATION_FILTER_KEYS,
  CONVERSATION_FILTERS,
  type ConversationFilter,
} from '@/core/chat/conversation-filters'
import { useBaseTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { useConversations } from '@/core/stores/conversations'
import { type Choice, FilterChips } from '@/ui/segments'
import { projectChoice } from '../project/project-choice'

/** A conversation more or less may be a project's first or last. */
export function useProjectsWithConversations(): Project[] {
  const count = useConversations(({ list, loaded }) => (loaded ? list.length : undefined))
  const { data } = useResource(count === undefined ? null : 'projects', api.listProjects, { revision: count })
  return (data ?? []).filter(({ status, conversationCount }) => status === 'active' && conversationCount > 0)
}

interface FilterBarProps {
  projects: Project[]
  filter: ConversationFilter
  onChange(filter: ConversationFilter): void
}

export function FilterBar({ projects, filter, onChange }: FilterBarProps) {
  const t = useBaseTranslate()
  const unread = useConversations(({ list }) => unreadTotal(list))
  const choices: Choice<ConversationFilter>[] = [
    ...CONVERSATION_FILTERS.filter((key) => key !== 'Whispers').map((key) => ({
      key,
      label: t(CONVERSATION_FILTER_KEYS[key]),
      count: key === 'Unread' && unread > 0 ? unread : undefined,
    })),
    ...projects
      .map(projectChoice)
      .map((choice, index) => ({ ...choice, key: `project:${choice.key}` as const, separated: index === 0 })),
  ]
  return <FilterChips label={t('convo.title')} choices={choices} value={filter} onChange={onChange} />
}
