import { useState } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { SuggestionList } from '@/ui/suggestions/suggestion-list'
import { useSuggestions } from '@/ui/suggestions/use-suggestions'

export interface SlashCommand {
  id: string
  label: string
  hint: string
  keywords: string[]
  /** `typed` is the length of what called it up, at the start of the text. */
  run(typed: number): void
}

const detectSlashQuery = (text: string, caret: number) => /^\/(\S*)$/.exec(text.slice(0, caret))?.[1] ?? null

const answersTo = ({ id, keywords }: SlashCommand, query: string) =>
  [id, ...keywords].some((word) => word.startsWith(query.toLowerCase()))

export function useSlashCommands(commands: readonly SlashCommand[]) {
  const [query, setQuery] = useState<string | null>(null)
  const suggestions = useSuggestions({
    items: query === null ? [] : commands.filter((command) => answersTo(command, query)),
    query: query ?? '',
    onClose: () => setQuery(null),
    onPick: (command) => command.run(`/${query}`.length),
  })
  return { suggestions, query, detect: (text: string, caret: number) => setQuery(detectSlashQuery(text, caret)) }
}

export function SlashList({ suggestions, query }: ReturnType<typeof useSlashCommands>) {
  const t = useBaseTranslate()
  return (
    <SuggestionList
      above
      suggestions={suggestions}
      label={query ? t('chat.slashCommandTitleQuery', { query }) : t('chat.slashCommandTitle')}
      row={({ id, label, hint }) => ({
        key: id,
        face: <span className="kv-tile kv-tone-gray">/</span>,
        title: label,
        hint,
        aside: `/${id}`,
      })}
    />
  )
}
