import { useState } from 'react'
import type { EgressMode } from '@/core/api/employees/employee-policies'
import { extendedApi } from '@/core/api/extended'
import { errorMessage } from '@/core/errors'
import { translateOr, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import {
  EGRESS_IMPACT_KEYS,
  EGRESS_UNCOVERED_KEYS,
  egressControlState,
  egressErrorKey,
  egressModeFromChoice,
  egressModeKey,
  egressModeOrDefault,
  egressModeSubKey,
  egressModesFor,
  egressReasonText,
  egressSourceKey,
  employeeEgressChoice,
  employeeEgressOptions,
} from '@/core/rules/employees/egress'
import { dotted } from '@/core/rules/lists'
import { fieldsOf } from '@/core/rules/values'
import { errorStatus } from '@/core/transport/api-error'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { FieldGroup } from '@/ui/forms/form-field'
import { IconShieldCheck } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { Fact, Facts } from '@/ui/page/facts'
import { LoadFailed, Skeleton } from '@/ui/states'
import { useRequest } from '@/ui/use-request'
import { Caption, Failure, Hint, isOutOfSight, RadioTile, Section } from '../parts'

function useEgressErrorText(): (error: unknown) => string {
  const t = useTranslate()
  return (error) =>
    translateOr(t, egressErrorKey(fieldsOf(error).code), t('egress.err.failed', { error: errorMessage(error) }))
}

/** A choice that waits to be saved. A 409 says that things have changed meanwhile, so what is stored is read again. */
function useEgressChoice<Choice>(stored: Choice, write: (choice: Choice) => Promise<unknown>, reload: () => void) {
  const [pending, setPending] = useState<Choice | null>(null)
  const [saved, setSaved] = useState(false)
  const { busy, error, run, setError } = useRequest(useEgressErrorText())
  const shown = pending ?? stored
  // Not before it is read back, or the old choice would show again for a moment.
  if (saved && pending === stored) setPending(null)

  function choose(choice: Choice) {
    if (busy) return
    setPending(choice)
    setSaved(false)
    setError(null)
  }

  async function save() {
    try {
      await write(shown)
      setSaved(true)
    } catch (failure) {
      if (errorStatus(failure) === 409) setPending(null)
      throw failure
    } finally {
      await reload()
    }
  }

  return {
    shown,
    choose,
    saving: { busy, error, saved, changed: shown !== stored && !saved, save: () => void run(save) },
  }
}

function SaveRow({ busy, error, saved, changed, save }: ReturnType<typeof useEgressChoice>['saving']) {
  const t = useTranslate()
  return (
    <div className="kv-staff-line">
      <Button variant="primary" size="small" busy={busy} disabled={!changed} onClick={save}>
        {t(busy ? 'egress.saving' : 'egress.save')}
      </Button>
      <Hint role="status">{saved && t('egress.saved')}</Hint>
      <Failure error={error} />
    </div>
  )
}

function EgressImpactNotes({ strict }: { strict?: boolean }) {
  const t = useTranslate()
  return (
    <>
      {strict && (
        <div className="kv-note">
          <b>{t('egress.impactTitle')}</b>
          <ul className="kv-staff-points">
            {EGRESS_IMPACT_KEYS.map((key) => (
              <li key={key}>{t(key)}</li>
            ))}
          </ul>
        </div>
      )}
      <Caption>{t('egress.uncoveredTitle')}</Caption>
      <ul className="kv-staff-points">
        {EGRESS_UNCOVERED_KEYS.map((key) => (
          <li key={key}>{t(key)}</li>
        ))}
      </ul>
      <Hint>{t('egress.computers')}</Hint>
    </>
  )
}

function EgressModeBadge({ mode }: { mode: EgressMode }) {
  const t = useTranslate()
  return <Badge tone={mode === 'kovra_only' ? 'purple' : 'gray'}>{t(egressModeKey(mode))}</Badge>
}

export function CompanyEgressCard({ companyId }: { companyId: string }) {
  const t = useTranslate()
  const { data, error, reload } = useResource(`sandbox-egress:${companyId}`, extendedApi.sandboxEgress)
  const stored = egressModeOrDefault(data?.companyDefault)
  const { shown, choose, saving } = useEgressChoice(stored, extendedApi.setSandboxEgress, reload)
  const strict = shown === 'kovra_only'
  const names = data?.employees.filter(({ platformModel }) => !platformModel).map(({ name }) => name) ?? []
  return (
    <Section
      icon={<IconShieldCheck />}
      title={t('egress.title')}
      extra={data?.enabled === false && <Badge tone="gray">{t('egress.offBadge')}</Badge>}
    >
      <Hint>{t('egress.lead')}</Hint>
      {!data && (error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={2} />)}
      {data?.enabled === false && (
        <>
          <InfoNote role="status">{t('egress.off')}</InfoNote>
          <EgressImpactNotes />
        </>
      )}
      {data?.enabled && (
        <>
          <FieldGroup label={t('egress.companyDefault')} hint={t('egress.companyHint')}>
            {egressModesFor(true).map((mode) => (
              <RadioTile
                key={mode}
                name="egress-company"
                checked={mode === shown}
                onChoose={() => choose(mode)}
                title={dotted(t(egressModeKey(mode)), mode === stored && t('egress.effective'))}
              >
                <span className="kv-hint">{t(egressModeSubKey(mode))}</span>
              </RadioTile>
            ))}
          </FieldGroup>
          {strict && names.length > 0 && (
            <InfoNote role="status" tone="warn">
              {t('egress.byokWillRefuse', { n: names.length, names: names.join('、') })}
            </InfoNote>
          )}
          <EgressImpactNotes strict={strict} />
          <SaveRow {...saving} />
        </>
      )}
    </Section>
  )
}

export function EmployeeEgressCard({ agentId, canManage }: { agentId: string; canManage: boolean }) {
  const t = useTranslate()
  const egress = useResource(`sandbox-egress:agent:${agentId}`, () => extendedApi.agentSandboxEgress(agentId))
  const { data, error, reload } = egress
  const { shown, choose, saving } = useEgressChoice(
    employeeEgressChoice(data?.employee),
    (choice) => extendedApi.setAgentSandboxEgress(agentId, egressModeFromChoice(choice)),
    reload,
  )
  const head = { icon: <IconShieldCheck />, title: t('egress.employeeTitle') }
  if (!data)
    return (
      canManage &&
      !isOutOfSight(egress) && (
        <Section {...head}>
          {error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={5} height={52} />}
        </Section>
      )
    )
  const state = egressControlState({ enabled: data.enabled, canManage })
  if (state === 'hidden') return null
  if (state === 'off')
    return (
      <Section {...head} extra={<Badge tone="gray">{t('egress.offBadge')}</Badge>}>
        <Hint role="status">{t('egress.off')}</Hint>
      </Section>
    )

  const { effective, companyDefault } = data
  const companyMode = t(egressModeKey(companyDefault))
  const refusal = egressReasonText(data.refusal)
  return (
    <Section {...head} extra={<EgressModeBadge mode={effective} />}>
      <Facts pairs>
        <Fact label={t('egress.effective')}>
          {dotted(t(egressModeKey(effective)), t(egressSourceKey(data.source)))}
        </Fact>
        <Fact label={t('egress.companyDefault')}>{companyMode}</Fact>
      </Facts>
      <Hint>{t(egressModeSubKey(effective))}</Hint>
      {refusal && (
        <InfoNote role="alert" tone="alarm">
          <b>{t('egress.refusalTitle')}</b> {refusal}
        </InfoNote>
      )}
      {state === 'editable' ? (
        <>
          <div role="radiogroup" aria-label={head.title} className="kv-staff-stack">
            {employeeEgressOptions(data).map(({ value, disabled, reasonKey }) => (
              <RadioTile
                key={value}
                name={`egress-${agentId}`}
                checked={value === shown}
                disabled={disabled}
                onChoose={() => choose(value)}
                title={
                  value === 'follow' ? t('egress.choice.follow', { mode: companyMode }) : t('egress.choice.kovra_only')
                }
              >
                {reasonKey && <span className="kv-hint kv-text-amber">{t(reasonKey)}</span>}
              </RadioTile>
            ))}
          </div>
          <Hint>{t('egress.employeeHint')}</Hint>
          <EgressImpactNotes strict={shown === 'kovra_only' || companyDefault === 'kovra_only'} />
          <SaveRow {...saving} />
        </>
      ) : (
        <>
          <EgressImpactNotes strict={effective === 'kovra_only'} />
          <Hint>{t('egress.readonly')}</Hint>
        </>
      )}
      {effective === 'kovra_only' && <Hint>{t('egress.runtimeRefusal')}</Hint>}
    </Section>
  )
}
