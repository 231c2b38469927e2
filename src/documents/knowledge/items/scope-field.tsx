import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { KnowledgeScope } from '@/core/api/knowledge/knowledge'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { knowledgeScopeLabel, knowledgeScopeSelection, scopeKey } from '@/core/rules/knowledge/knowledge'
import { FormField } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'

const COMPANY: KnowledgeScope = { type: 'company', id: null }

/** The person's own choice wins over defaults that arrive later. */
export function useScopeChoice(projectId: string | null | undefined, explicit?: KnowledgeScope) {
  const { data, error } = useResource('knowledge-scopes', extendedApi.knowledgeScopes, { refreshOnHello: false })
  const [chosenKey, choose] = useState<string | null>(null)
  const options = data?.options ?? [COMPANY]
  const initial = knowledgeScopeSelection(projectId, options, explicit)
  const { type, id } = options.find((each) => scopeKey(each) === (chosenKey ?? initial.key)) ?? options[0] ?? COMPANY
  const scope = { type, id }
  return { scope, options, choose, error, isProjectDefault: initial.fromProject && scopeKey(scope) === initial.key }
}

export function ScopeField({
  choice,
  projectHint,
}: {
  choice: ReturnType<typeof useScopeChoice>
  projectHint: string
}) {
  const t = useTranslate()
  const options = choice.options.map((scope) => ({ value: scopeKey(scope), label: knowledgeScopeLabel(t, scope) }))
  return (
    <FormField label={t('kn.dialog.scope')} hint={choice.isProjectDefault && projectHint}>
      <Select value={scopeKey(choice.scope)} options={options} onValueChange={choice.choose} />
    </FormField>
  )
}
