import type { Evidence, Release, ShippingFeature } from '@/core/api/work/shipping'
import { type OfCompany, ofCompany } from '../store/tables'

export interface ReleaseRecord extends Release {
  baseline: string[]
  /** The note or evidence of each action. */
  log: (Evidence & { action: string })[]
}

export interface FeatureRecord extends OfCompany, ShippingFeature {
  releases: ReleaseRecord[]
}

export const tables = () => ({ shippingFeatures: ofCompany<FeatureRecord>() })
