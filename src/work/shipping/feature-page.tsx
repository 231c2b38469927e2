import { useState } from 'react'
import { api } from '@/core/api'
import type { FeatureStatus, Invariant, ShippingFeature } from '@/core/api/work/shipping'
import { useDateTimeFormatter } from '@/core/format/use-time'
import { useBaseTranslate } from '@/core/i18n'
import {
  INVARIANT_KINDS,
  isSevere,
  offeredMove,
  SHIPPING_LEVELS,
  SHIPPING_STATUS_KEYS,
} from '@/core/rules/work/shipping'
import { Badge } from '@/ui/badge'
import { FieldGroup, FormField } from '@/ui/forms/form-field'
import { Input, TextArea } from '@/ui/forms/input'
import { Select } from '@/ui/forms/select'
import { InfoNote } from '@/ui/info-note'
import { PageHead } from '@/ui/page/page-head'
import { useDraft } from '../use-draft'
import { captureShippingEvent } from './analytics'
import { FrictionRegressionsCard } from './friction-card'
import { mutate } from './mutate'
import { ReleasesCard } from './releases-card'
import { termsOf, useShipping } from './store'
import { VerificationsCard } from './verifications-card'
import { AddForm, BuildersField, plainOptions, ShipButton, ShipSection, textOf } from './widgets'

type Props = { feature: ShippingFeature }

export function FeaturePage({ feature }: Props) {
  const error = useShipping((shipping) => shipping.error)
  // The head doesn't scroll, so that a refusal is in sight from every section.
  return (
    <div className="kv-ship-feature">
      <FeatureHeader feature={feature} />
      {error && (
        <InfoNote role="alert" tone="alarm">
          {error}
        </InfoNote>
      )}
      <div className="kv-view kv-scroll">
        <FeatureContractCard feature={feature} />
        <InvariantsCard feature={feature} />
        <VerificationsCard feature={feature} />
        <ReleasesCard feature={feature} />
        <FrictionRegressionsCard feature={feature} />
      </div>
    </div>
  )
}

function FeatureHeader({ feature: { title, status, riskLevel, verifications, updatedAt } }: Props) {
  const t = useBaseTranslate()
  const time = useDateTimeFormatter()(updatedAt)
  const required = verifications.filter((square) => square.required)
  const passed = required.filter((square) => square.status === 'passed').length
  const next = offeredMove(status)
  async function move(to: FeatureStatus) {
    if (await useShipping.getState().transition(to))
      captureShippingEvent('shipping_feature_transitioned', { from: status, to })
  }
  return (
    <PageHead title={title} sub={t('ship.evidenceProgress', { passed, required: required.length, time })}>
      <Badge tone="blue">{t(SHIPPING_STATUS_KEYS[status])}</Badge>
      <Badge tone={isSevere(riskLevel) ? 'amber' : 'gray'}>{t('ship.riskLabel', { risk: riskLevel })}</Badge>
      {next && (
        <ShipButton size="normal" variant="primary" onClick={() => move(next)}>
          {t('ship.moveTo', { next: t(SHIPPING_STATUS_KEYS[next]) })}
        </ShipButton>
      )}
    </PageHead>
  )
}

function FeatureContractCard({ feature }: Props) {
  const t = useBaseTranslate()
  const draft = useDraft(termsOf(feature))
  const { values, set } = draft
  const text = textOf(draft)
  async function save() {
    if (!(await useShipping.getState().updateFeature(values, draft.begunFrom))) return
    draft.settle(values)
    captureShippingEvent('shipping_contract_saved')
  }
  const levels = plainOptions(SHIPPING_LEVELS)
  return (
    <ShipSection
      eyebrow={t('ship.sectionDefine')}
      title={t('ship.contractTitle')}
      action={
        <ShipButton variant={draft.isDirty ? 'primary' : 'plain'} onClick={save}>
          {t('ship.saveContract')}
        </ShipButton>
      }
    >
      <div className="kv-ship-fields" data-kept data-unsaved={draft.isDirty || undefined}>
        <FormField label={t('ship.labelTitle')}>
          <Input {...text('title')} />
        </FormField>
        <FormField label={t('ship.labelReleaseTarget')}>
          <Input {...text('releaseTarget')} placeholder={t('ship.releaseTargetPh')} />
        </FormField>
        <FieldGroup label={t('ship.priorityRisk')}>
          <div className="flex gap-2">
            <Select
              ariaLabel={t('ship.priority')}
              value={values.priority}
              options={levels}
              onValueChange={(priority) => set({ priority })}
            />
            <Select
              ariaLabel={t('ship.risk')}
              value={values.riskLevel}
              options={levels}
              onValueChange={(riskLevel) => set({ riskLevel })}
            />
          </div>
        </FieldGroup>
        <FormField label={t('ship.labelProblem')}>
          <TextArea rows={3} {...text('problem')} />
        </FormField>
        <FormField label={t('ship.labelDesiredOutcome')}>
          <TextArea rows={3} {...text('desiredOutcome')} />
        </FormField>
        <FormField label={t('ship.labelScopeConstraints')}>
          <TextArea rows={3} {...text('contractSummary')} />
        </FormField>
      </div>
      <BuildersField
        label={t('ship.buildersCantVerify')}
        ids={values.builderIds}
        onChange={(builderIds) => set({ builderIds })}
      />
    </ShipSection>
  )
}

function InvariantsCard({ feature }: Props) {
  const t = useBaseTranslate()
  const [kind, setKind] = useState<Invariant['kind']>('behavior')
  const add = (title: string) =>
    mutate((id) => api.createShippingInvariant(id, { title, kind }), 'shipping_invariant_created', { kind })
  return (
    <ShipSection
      eyebrow={t('ship.sectionConstrain')}
      title={t('ship.invariantsTitle')}
      action={t('ship.whatMustRemain')}
    >
      {feature.invariants.map(({ id, title, kind, required, description }) => (
        <div key={id} className="kv-ship-entry">
          <b>{title}</b>
          <Badge tone={required ? 'amber' : 'gray'}>{kind}</Badge>
          {description && <p>{description}</p>}
        </div>
      ))}
      <AddForm label={t('ship.addInvariantPh')} button={t('ship.addBtn')} onAdd={add}>
        <Select
          inputSize="sm"
          ariaLabel={t('ship.kind')}
          value={kind}
          options={plainOptions(INVARIANT_KINDS)}
          onValueChange={setKind}
        />
      </AddForm>
    </ShipSection>
  )
}
