import { api } from '@/core/api'
import type { ShippingFeature } from '@/core/api/work/shipping'
import { useBaseTranslate } from '@/core/i18n'
import { lookUp } from '@/core/rules/values'
import { isSevere } from '@/core/rules/work/shipping'
import { Badge } from '@/ui/badge'
import { mutate } from './mutate'
import { AddForm, ShipButton, ShipSection, spaced } from './widgets'

const REGRESSION_TONES = { passing: 'green', failing: 'red' } as const
const REPLAY = { kind: 'manual_replay', expected: 'Previously verified behavior remains true' }

const withoutFeature = () => undefined
const resolve = (id: string) =>
  mutate(() => api.updateShippingFriction(id, { status: 'resolved' }).then(withoutFeature))
const capture = (title: string) =>
  mutate(
    (featureId) =>
      api.createShippingFriction({ featureId, title, description: title, frequency: 'once' }).then(withoutFeature),
    'shipping_friction_reported',
  )
const harden = (title: string) =>
  mutate((id) => api.createShippingRegression(id, { title, ...REPLAY }), 'shipping_regression_created')

export function FrictionRegressionsCard({ feature: { frictions, regressions } }: { feature: ShippingFeature }) {
  const t = useBaseTranslate()
  return (
    <ShipSection eyebrow={t('ship.sectionLearn')} title={t('ship.frictionMemory')}>
      <div className="kv-ship-halves">
        <div>
          <h3 className="kv-label">{t('ship.frictionInbox')}</h3>
          {frictions.map(({ id, title, description, severity, occurrenceCount, status }) => (
            <div key={id} className="kv-ship-entry">
              <b>{title}</b>
              <Badge tone={isSevere(severity) ? 'red' : 'amber'}>
                {occurrenceCount}× {status}
              </Badge>
              {status !== 'resolved' && status !== 'dismissed' && (
                <ShipButton onClick={() => resolve(id)}>{t('ship.resolve')}</ShipButton>
              )}
              {description !== title && <p>{description}</p>}
            </div>
          ))}
          <AddForm label={t('ship.frictionPh')} button={t('ship.capture')} onAdd={capture} />
        </div>
        <div>
          <h3 className="kv-label">{t('ship.regressionAssets')}</h3>
          {regressions.map(({ id, title, kind, status, command }) => (
            <div key={id} className="kv-ship-entry">
              <b>{title}</b>
              <Badge tone={lookUp(REGRESSION_TONES, status) ?? 'blue'}>
                {spaced(kind)} · {status}
              </Badge>
              {command && <pre>{command}</pre>}
            </div>
          ))}
          <AddForm label={t('ship.regressionPh')} button={t('ship.harden')} onAdd={harden} />
        </div>
      </div>
    </ShipSection>
  )
}
