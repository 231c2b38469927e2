import { useEffect, useState } from 'react'
import type { FeatureInput, FeatureSummary } from '@/core/api/work/shipping'
import { useWindowSize } from '@/core/device/window-size'
import { useBaseTranslate } from '@/core/i18n'
import { evidencePercent, SHIPPING_STATUS_KEYS } from '@/core/rules/work/shipping'
import { Badge } from '@/ui/badge'
import { Button, IconButton } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { Input, TextArea } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { IconArrowLeft, IconCube, IconPlus } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { ProgressBar } from '@/ui/progress-bar'
import { EmptyState } from '@/ui/states'
import { useDraft } from '../use-draft'
import { captureShippingEvent } from './analytics'
import { FeaturePage } from './feature-page'
import { useShipping } from './store'
import { BuildersField, ShipButton, textOf } from './widgets'
import './shipping.css'

function ShipStatusPanel({ title, detail, onRetry }: { title: string; detail?: string | null; onRetry?(): void }) {
  const t = useBaseTranslate()
  return (
    <EmptyState
      icon={<IconCube />}
      action={
        detail &&
        onRetry && (
          <Button size="small" onClick={onRetry}>
            {t('ship.retry')}
          </Button>
        )
      }
    >
      {title}
      {detail && <FieldError>{detail}</FieldError>}
    </EmptyState>
  )
}

const LEAST_WIDTH_FOR_TWO_PANES = 900

export function ShippingView() {
  return <ShippingWorkspace compact={useWindowSize((width) => width < LEAST_WIDTH_FOR_TWO_PANES)} />
}

/** The compact form shows one pane at a time: the list, or the feature that was chosen from it. */
function ShippingWorkspace({ compact }: { compact: boolean }) {
  const t = useBaseTranslate()
  const { overview, selectedId, details, loadingFeatureId, error, load, select } = useShipping((shipping) => shipping)
  const [creating, setCreating] = useState(false)
  useEffect(() => void load(), [load])
  if (!overview)
    return (
      <ShipStatusPanel
        title={t(error ? 'ship.unavailable' : 'ship.loading')}
        detail={error}
        onRetry={() => load(true)}
      />
    )

  const feature = details[selectedId ?? '']
  const due = overview.dueReadbacks.length
  const list = (
    <section className="kv-list" aria-label={t('nav.ship')}>
      <header className="kv-pane-head">
        <h2>{t('nav.ship')}</h2>
        <IconButton label={t('ship.newFeature')} title={t('ship.newFeatureTitle')} onClick={() => setCreating(true)}>
          <IconPlus />
        </IconButton>
      </header>
      <div className="kv-scroll">
        <p className="kv-hint">{t('ship.subtitle')}</p>
        {creating && <NewFeatureDialog onClose={() => setCreating(false)} />}
        {due > 0 && (
          <InfoNote tone="warn">
            <b>{t('ship.readbacksDue', { n: due, plural: due === 1 ? '' : 's' })}</b>
            {t('ship.readbacksDueHint')}
          </InfoNote>
        )}
        {overview.features.map((each) => (
          <FeatureEntry key={each.id} feature={each} isCurrent={each.id === selectedId} />
        ))}
        {overview.features.length === 0 && <EmptyState hint={t('ship.emptyDetail')}>{t('ship.empty')}</EmptyState>}
      </div>
    </section>
  )
  const detail = feature ? (
    <FeaturePage key={feature.id} feature={feature} />
  ) : (
    <ShipStatusPanel
      title={t(loadingFeatureId ? 'ship.openingContract' : 'ship.pickOne')}
      detail={error}
      onRetry={() => select(selectedId)}
    />
  )
  if (!compact)
    return (
      <div className="kv-split kv-ship">
        {list}
        {detail}
      </div>
    )
  if (!selectedId) return <div className="kv-ship kv-ship-compact">{list}</div>
  return (
    <div className="kv-ship kv-ship-compact">
      <Button size="small" variant="ghost" icon={<IconArrowLeft />} onClick={() => select(null)}>
        {t('ship.allFeatures')}
      </Button>
      {detail}
    </div>
  )
}

function FeatureEntry({ feature, isCurrent }: { feature: FeatureSummary; isCurrent: boolean }) {
  const t = useBaseTranslate()
  const { id, title, status, passedSquares: passed, requiredSquares: required } = feature
  const calmTone = status === 'learned' ? 'green' : 'blue'
  return (
    <button
      type="button"
      className="kv-entry"
      aria-current={isCurrent}
      onClick={() => useShipping.getState().select(id)}
    >
      <span className="kv-row-main grid gap-2">
        <span className="kv-entry-title">
          <span className="kv-cut">{title}</span>
          <Badge compact tone={feature.failedSquares > 0 ? 'red' : calmTone}>
            {t(SHIPPING_STATUS_KEYS[status])}
          </Badge>
        </span>
        <ProgressBar percent={evidencePercent(feature)} />
        <span className="kv-row-meta">
          {t('ship.requiredSquares', { passed, required })} · {t('ship.riskLabel', { risk: feature.riskLevel })}
        </span>
      </span>
    </button>
  )
}

function NewFeatureDialog({ onClose }: { onClose(): void }) {
  const t = useBaseTranslate()
  const draft = useDraft<FeatureInput>({
    title: '',
    problem: '',
    desiredOutcome: '',
    contractSummary: '',
    builderIds: [],
  })
  const { values } = draft
  const text = textOf(draft)
  async function create() {
    if (!(await useShipping.getState().createFeature(values))) return
    captureShippingEvent('shipping_feature_created', { builder_count: values.builderIds.length })
    onClose()
  }
  return (
    <form className="kv-card grid gap-2 p-3" aria-label={t('ship.newContract')} onSubmit={submitting(create)}>
      <h3 className="kv-label">{t('ship.newContract')}</h3>
      <Input autoFocus {...text('title', t('ship.fieldTitle'))} />
      <TextArea rows={2} {...text('problem', t('ship.fieldProblem'))} />
      <TextArea rows={2} {...text('desiredOutcome', t('ship.fieldOutcome'))} />
      <TextArea rows={2} {...text('contractSummary', t('ship.fieldScope'))} />
      <BuildersField
        label={t('ship.builders')}
        ids={values.builderIds}
        onChange={(builderIds) => draft.set({ builderIds })}
      />
      <div className="kv-actions justify-end">
        <Button size="small" onClick={onClose}>
          {t('common.cancel')}
        </Button>
        <ShipButton type="submit" variant="primary" disabled={!values.title.trim()}>
          {t('ship.createContract')}
        </ShipButton>
      </div>
    </form>
  )
}
