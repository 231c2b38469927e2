import type { Budget, BudgetScopeType, BudgetTerms } from '@/core/api/billing/budgets'
import type { Named } from '@/core/api/common'
import { extendedApi } from '@/core/api/extended'
import { budgetErrorText } from '@/core/format/failures'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { BUDGET_SCOPES, budgetScopeKey, parseBudgetThresholds } from '@/core/rules/billing/budgets'
import { isValidCredits } from '@/core/rules/billing/credits'
import { useParticipants } from '@/core/stores/participants'
import { Button } from '@/ui/button'
import { FieldError, FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { Select } from '@/ui/forms/select'
import { submitting } from '@/ui/forms/submitting'
import { Checkbox } from '@/ui/forms/toggle'
import { useRecordForm } from '@/ui/forms/use-record-form'
import { useRequest } from '@/ui/use-request'
import { optionsOf } from '../../people'

const DEFAULT_THRESHOLDS = '80, 100'
const WORK_ITEM_CHOICES = 200

const TARGET_LOADERS: Partial<Record<BudgetScopeType, () => Promise<Named[]>>> = {
  department: async () => (await extendedApi.org()).departments.filter(({ archivedAt }) => !archivedAt),
  project: async () => (await extendedApi.projects('active')).rows.map(({ project }) => project),
  work_item: async () =>
    (await extendedApi.workItems({ limit: WORK_ITEM_CHOICES })).rows.map(({ id, title }) => ({ id, name: title })),
}

function useBudgetTargets(scope: BudgetScopeType, isNew: boolean): { targets: Named[]; error: string | null } {
  const load = TARGET_LOADERS[scope]
  const { data, error } = useResource(isNew && load ? `budget-targets:${scope}` : null, async () => load?.())
  const participants = useParticipants(({ byId }) => byId)
  if (scope !== 'agent') return { targets: data ?? [], error }
  return { targets: Object.values(participants).filter((each) => each.kind === 'agent' && !each.departedAt), error }
}

const draftOf = (budget?: Budget) => ({
  scopeType: budget?.scopeType ?? 'company',
  scopeId: budget?.scopeId ?? '',
  limit: budget?.limitCredits ?? '',
  thresholds: budget?.thresholds.join(', ') ?? DEFAULT_THRESHOLDS,
  onExceed: budget?.onExceed ?? 'block',
  enabled: budget?.enabled ?? true,
})
type Draft = ReturnType<typeof draftOf>

const termsOf = ({ limit, thresholds, onExceed, enabled }: Draft): BudgetTerms => ({
  limitCredits: limit.trim(),
  thresholds: parseBudgetThresholds(thresholds) ?? [],
  onExceed,
  enabled,
})

interface BudgetFormProps {
  /** None for a new one. */
  budget?: Budget
  approvalAvailable: boolean
  onDone(saved: boolean): void
}

export function BudgetForm({ budget, approvalAvailable, onDone }: BudgetFormProps) {
  const t = useTranslate()
  const { values: draft, change, over } = useRecordForm(budget, draftOf)
  const { scopeType, scopeId, onExceed, enabled } = draft
  const { targets, error: targetsError } = useBudgetTargets(scopeType, !budget)
  const { busy, error, run, setError } = useRequest((failure) => budgetErrorText(failure, t))

  function edit(changes: Partial<Draft>) {
    change(changes)
    setError(null)
  }

  function save() {
    if (!isValidCredits(draft.limit)) return setError(t('bdg.form.invalidLimit'))
    if (!parseBudgetThresholds(draft.thresholds)) return setError(t('bdg.form.invalidThresholds'))
    if (scopeType !== 'company' && !scopeId) return setError(t('bdg.form.pickTarget'))
    void run(async () => {
      const newest = budget && (await extendedApi.budgets()).budgets.find(({ id }) => id === budget.id)
      const terms = termsOf(over(newest))
      if (budget) await extendedApi.updateBudget(budget.id, terms)
      else await extendedApi.createBudget({ ...terms, scopeType, scopeId: scopeId || null })
      onDone(true)
    })
  }

  return (
    <form
      className="kv-inbox-form kv-budget-form"
      aria-label={budget?.label ?? t('bdg.add')}
      onSubmit={submitting(save)}
    >
      <div className="kv-budget-fields">
        <FormField label={t('bdg.form.scope')}>
          <Select
            value={scopeType}
            options={BUDGET_SCOPES.map((value) => ({ value, label: t(budgetScopeKey(value)) }))}
            disabled={Boolean(budget)}
            onValueChange={(next) => next !== scopeType && edit({ scopeType: next, scopeId: '' })}
          />
        </FormField>
        {scopeType !== 'company' && (
          <FormField label={t('bdg.form.target')} error={targetsError}>
            {budget ? (
              <Input readOnly value={budget.scopeName ?? scopeId} />
            ) : (
              <Select
                value={scopeId}
                options={optionsOf(t('bdg.form.pickTarget'), targets)}
                onValueChange={(id) => edit({ scopeId: id })}
              />
            )}
          </FormField>
        )}
        <FormField label={t(scopeType === 'work_item' ? 'bdg.form.limitLifetime' : 'bdg.form.limit')}>
          <Input
            autoFocus
            inputMode="decimal"
            placeholder="10000"
            value={draft.limit}
            onChange={({ target }) => edit({ limit: target.value })}
          />
        </FormField>
        <FormField label={t('bdg.form.thresholds')} hint={t('bdg.form.thresholdsHint')}>
          <Input
            placeholder={DEFAULT_THRESHOLDS}
            value={draft.thresholds}
            onChange={({ target }) => edit({ thresholds: target.value })}
          />
        </FormField>
        <FormField label={t('bdg.form.onExceed')} hint={!approvalAvailable && t('bdg.form.approvalUnavailable')}>
          <Select
            value={onExceed}
            options={[
              { value: 'block', label: t('bdg.action.block') },
              { value: 'approval', label: t('bdg.action.approval'), disabled: !approvalAvailable },
            ]}
            onValueChange={(next) => edit({ onExceed: next })}
          />
        </FormField>
      </div>
      <Checkbox label={t('bdg.form.enabled')} checked={enabled} onCheckedChange={(on) => edit({ enabled: on })} />
      {error && <FieldError>{error}</FieldError>}
      <div className="kv-actions">
        <Button type="submit" variant="primary" busy={busy}>
          {t('bdg.save')}
        </Button>
        <Button disabled={busy} onClick={() => onDone(false)}>
          {t('bdg.cancel')}
        </Button>
      </div>
    </form>
  )
}
