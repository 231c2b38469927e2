import { useRef, useState } from 'react'
import type { LiveScene } from '@/core/api/live/live-calls'
import type { Requirement } from '@/core/api/live/requirements'
import { useTranslate } from '@/core/i18n'
import type { Resource } from '@/core/resource'
import { MAX_TOPIC_CHARS, topicLengthError } from '@/core/rules/live/notes'
import { filterByTitle, REQUIREMENT_SEARCH_MIN } from '@/core/rules/live/requirements'
import { codePointCount, collapseSpaces } from '@/core/rules/values'
import { useParticipants } from '@/core/stores/participants'
import { Button } from '@/ui/button'
import { FieldError, FieldGroup, FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { SearchField } from '@/ui/forms/search-field'
import { Select } from '@/ui/forms/select'
import { submitting } from '@/ui/forms/submitting'
import { Toggle } from '@/ui/forms/toggle'
import { IconPhone } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { isImeComposing } from '@/ui/keyboard'
import { requirementSummaryLine, useRequirementTimeFormat } from '@/ui/requirement-kit'
import { useRequirementList } from '../requirements/api'
import { RadioRow, requirementTitle, WhenLoaded } from '../requirements/parts'
import {
  defaultPackId,
  hasPackChoice,
  interviewChoice,
  packHintKey,
  requirementInterviewChoice,
  sceneHasPack,
} from '../scene-choices'
import type { SceneChoice } from '../scenes'

const TARGETS = ['none', 'new', 'existing'] as const
type Target = (typeof TARGETS)[number]

interface FormProps {
  scene: LiveScene
  remembered: SceneChoice | null
  onStart(choice: SceneChoice): void
}

export function InterviewStartForm({ scene, remembered, onStart }: FormProps) {
  const t = useTranslate()
  const topicField = useRef<HTMLInputElement>(null)
  const [form, setForm] = useState({
    topic: '',
    pack:
      remembered?.scene === scene.id && sceneHasPack(scene, remembered.pack) ? remembered.pack : defaultPackId(scene),
    target: 'none' as Target,
    pickedId: '',
    improves: false,
    agentId: '',
    missing: null as 'agent' | 'requirement' | null,
  })
  const change = (patch: Partial<typeof form>) => setForm({ ...form, missing: null, ...patch })
  const { topic, pack, target, improves, agentId, missing } = form
  const list = useRequirementList({ wanted: scene.requirements === true })
  const picked = target === 'existing' ? list.data?.find(({ id }) => id === form.pickedId) : undefined
  const improvedName = useParticipants(({ byId }) => byId[agentId]?.name)
  const over = codePointCount(collapseSpaces(topic)) - MAX_TOPIC_CHARS
  const improvement =
    improves && target === 'none' && improvedName && t('live.req.improveTitle', { name: improvedName })
  const title = picked ? requirementTitle(picked) : topic.trim() || improvement || t('live.req.newTitle')

  function submit() {
    const improveAgentId = improves ? agentId : undefined
    const newRequirement = target === 'new' || undefined
    if (improves && !agentId) change({ missing: 'agent' })
    else if (picked) onStart({ ...requirementInterviewChoice(picked), improveAgentId })
    else if (target === 'existing') change({ missing: 'requirement' })
    else if (topicLengthError(topic)) topicField.current?.focus()
    else onStart({ ...interviewChoice(scene, { pack, topic }), newRequirement, improveAgentId })
  }

  return (
    <form onSubmit={submitting(submit)}>
      {scene.requirements && (
        <>
          <RequirementTargetField
            scene={scene}
            list={list}
            target={target}
            pickedId={form.pickedId}
            needPick={missing === 'requirement'}
            onChange={change}
          />
          <div className="kv-field">
            <Toggle
              label={t('live.req.improve')}
              description={t('live.req.improveHint')}
              checked={improves}
              onCheckedChange={(improves) => change({ improves })}
            />
            {improves && <EmployeeSelect value={agentId} onChange={(agentId) => change({ agentId })} />}
            {improves && target === 'none' && <p className="kv-hint">{t('live.req.improveOpensNew')}</p>}
            {missing === 'agent' && <FieldError>{t('live.req.improvePickOne')}</FieldError>}
          </div>
        </>
      )}
      {picked ? (
        <FormField label={t('live.pick.topicLabel')} hint={t('live.req.keepsTopic', { pack: picked.pack.label })}>
          <Input readOnly value={title} />
        </FormField>
      ) : (
        <FormField
          label={t('live.pick.topicLabel')}
          hint={over <= 0 && t(target === 'new' ? 'live.req.newTopicHint' : 'live.pick.topicHint')}
          error={over > 0 && t('live.pick.topicTooLong', { n: MAX_TOPIC_CHARS, over })}
        >
          <Input
            ref={topicField}
            autoFocus={!form.pickedId}
            enterKeyHint="go"
            placeholder={t('live.pick.topicPlaceholder')}
            value={topic}
            onChange={(event) => change({ topic: event.target.value })}
            onKeyDown={(event) => event.key === 'Enter' && isImeComposing(event) && event.preventDefault()}
          />
        </FormField>
      )}
      {hasPackChoice(scene) && !picked && (
        <FieldGroup label={t('live.pick.packLabel')}>
          {scene.packs.map(({ id, label }) => {
            const hint = packHintKey(id)
            return (
              <RadioRow
                key={id}
                name="pack"
                label={label}
                hint={hint && t(hint)}
                checked={id === pack}
                onChange={() => change({ pack: id })}
              />
            )
          })}
        </FieldGroup>
      )}
      {scene.requirements && (target !== 'none' || improves) && <InfoNote>{t('live.req.privacy', { title })}</InfoNote>}
      <footer>
        <Button type="submit" variant="primary" size="wide" icon={<IconPhone />}>
          {t('live.pick.startInterview')}
        </Button>
      </footer>
    </form>
  )
}

function EmployeeSelect({ value, onChange }: { value: string; onChange(id: string): void }) {
  const t = useTranslate()
  const employees = Object.values(useParticipants(({ byId }) => byId))
    .filter(({ kind, departedAt }) => kind === 'agent' && !departedAt)
    .sort((one, other) => one.name.localeCompare(other.name, 'zh-CN'))
    .map(({ id, name, role }) => ({ value: id, label: role ? `${name}（${role}）` : name }))
  if (employees.length === 0) return <p className="kv-hint">{t('live.req.improveNone')}</p>
  const options = [{ value: '', label: t('live.req.improvePick') }, ...employees]
  return <Select ariaLabel={t('live.req.improvePick')} value={value} options={options} onValueChange={onChange} />
}

interface TargetProps {
  scene: LiveScene
  list: Resource<Requirement[]>
  target: Target
  pickedId: string
  needPick: boolean
  onChange(patch: { target: Target } | { pickedId: string }): void
}

function RequirementTargetField({ scene, list, target, pickedId, needPick, onChange }: TargetProps) {
  const [t, time] = [useTranslate(), useRequirementTimeFormat()]
  const [search, setSearch] = useState('')
  const hints = {
    none: t('live.req.noneHint'),
    new: t('live.req.newHint'),
    existing: t(list.data?.length === 0 ? 'live.req.emptyList' : 'live.req.existingHint'),
  }

  const choices = (all: Requirement[], shown = filterByTitle(all, search)) => (
    <>
      {all.length >= REQUIREMENT_SEARCH_MIN && (
        <SearchField label={t('live.req.search')} value={search} onValueChange={setSearch} />
      )}
      {all.length > 0 && shown.length === 0 && <p className="kv-hint">{t('live.req.noMatch')}</p>}
      <div role="radiogroup" aria-label={t('live.req.existing')} className="kv-call-targets">
        {shown.map((each) => (
          <RadioRow
            key={each.id}
            name="requirement"
            label={requirementTitle(each)}
            hint={
              sceneHasPack(scene, each.pack.id)
                ? requirementSummaryLine(t, each, time)
                : t('live.req.packUnusable', { pack: each.pack.label })
            }
            disabled={!sceneHasPack(scene, each.pack.id)}
            checked={each.id === pickedId}
            onChange={() => onChange({ pickedId: each.id })}
          />
        ))}
      </div>
    </>
  )

  return (
    <FieldGroup label={t('live.req.label')} error={needPick && t('live.req.pickOne')}>
      {TARGETS.map((each) => (
        <RadioRow
          key={each}
          name="target"
          label={{ none: t('live.req.none'), new: t('live.req.new'), existing: t('live.req.existing') }[each]}
          hint={hints[each]}
          checked={each === target}
          onChange={() => onChange({ target: each })}
        />
      ))}
      {target === 'existing' && <WhenLoaded of={list}>{(all) => choices(all)}</WhenLoaded>}
    </FieldGroup>
  )
}
