import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import { formatMonthDayClock } from '@/core/format/time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { toggled } from '@/core/rules/lists'
import type { Slots } from '@/core/slots'
import { FieldGroup, FormField } from '@/ui/forms/form-field'
import { Input, TextArea } from '@/ui/forms/input'
import { Toggle } from '@/ui/forms/toggle'
import { Skeleton } from '@/ui/states'
import { SubmitDialog } from '../parts'
import { proposalText } from '../texts'
import { ScopeField, useScopeChoice } from './scope-field'

export function ExtractKnowledgeDialog({ workItemId, onClose, onDone }: Slots['ExtractKnowledgeDialog']) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const { data: sources, error: loadError } = useResource(
    `knowledge-sources:${workItemId}`,
    () => extendedApi.workItemKnowledgeSources(workItemId),
    { refreshOnHello: false },
  )
  const choice = useScopeChoice(sources?.workItem.projectId)
  const [chosen, setChosen] = useState<string[] | null>(null)
  const [title, setTitle] = useState('')
  const [note, setNote] = useState('')
  const ticked = chosen ?? sources?.documents.map(({ id }) => `doc:${id}`) ?? []
  const message = sources?.sourceMessage

  async function submit() {
    const idsOf = (prefix: string) =>
      ticked.filter((key) => key.startsWith(prefix)).map((key) => key.slice(prefix.length))
    return extendedApi.extractKnowledge(workItemId, {
      documentIds: idsOf('doc:'),
      messageIds: idsOf('msg:'),
      commentIds: idsOf('cmt:'),
      title: title.trim() || undefined,
      note: note.trim() || undefined,
      scope: choice.scope,
    })
  }

  const tick = (key: string, label: string, description: string) => (
    <Toggle
      key={key}
      label={label}
      description={description}
      checked={ticked.includes(key)}
      onCheckedChange={() => setChosen(toggled(ticked, key))}
    />
  )
  const said = ({ author, at }: { author?: { name: string }; at: string }) => ({
    name: author?.name || '—',
    when: formatMonthDayClock(at, locale),
  })

  return (
    <SubmitDialog
      title={t('kn.extract.title')}
      subtitle={t('kn.extract.hint')}
      width={620}
      submitLabel={t('kn.dialog.submit')}
      busyLabel={t('kn.promoting')}
      canSubmit={ticked.length > 0 && sources?.extractable === true}
      loadError={loadError ?? choice.error}
      onSubmit={submit}
      onDone={(answer) => onDone(proposalText(t, answer))}
      onClose={onClose}
    >
      {!sources && !loadError && <Skeleton rows={3} />}
      {sources && (
        <>
          <FieldGroup
            label={t('kn.extract.documents')}
            hint={sources.documents.length === 0 && t('kn.extract.noDocuments')}
          >
            {sources.documents.map(({ id, title, updatedAt }) =>
              tick(
                `doc:${id}`,
                title || '—',
                t('kn.extract.updated', { when: formatMonthDayClock(updatedAt, locale) }),
              ),
            )}
          </FieldGroup>
          <FieldGroup
            label={t('kn.extract.messages')}
            hint={!message && sources.comments.length === 0 && t('kn.extract.noMessages')}
          >
            {message &&
              tick(
                `msg:${message.id}`,
                message.excerpt,
                t('kn.extract.fromMessage', { ...said(message), where: message.conversationTitle }),
              )}
            {sources.comments.map((comment) =>
              tick(`cmt:${comment.id}`, comment.excerpt, t('kn.extract.fromComment', said(comment))),
            )}
          </FieldGroup>
        </>
      )}
      <FormField label={t('kn.dialog.itemTitle')}>
        <Input
          value={title}
          maxLength={200}
          placeholder={sources?.workItem.title}
          onChange={(event) => setTitle(event.target.value)}
        />
      </FormField>
      <FormField label={t('kn.extract.note')}>
        <TextArea
          value={note}
          maxLength={4000}
          placeholder={t('kn.extract.notePlaceholder')}
          onChange={(event) => setNote(event.target.value)}
        />
      </FormField>
      <ScopeField choice={choice} projectHint={t('kn.dialog.scopeDefaultProjectWorkItem')} />
    </SubmitDialog>
  )
}
