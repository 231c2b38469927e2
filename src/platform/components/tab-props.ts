import type { Combination, ComponentComputer, ComponentDetail, ComponentRelease } from '@/core/api/platform/components'
import type { ConfirmOptions } from '@/ui/console/confirm-modal'

export type ComponentPanel =
  | { kind: 'register' }
  | { kind: 'publish' | 'withdraw'; release: ComponentRelease }
  | { kind: 'compat'; prefill?: Partial<Combination> }
  | { kind: 'target'; computer: ComponentComputer }

export interface ComponentTabProps {
  id: string
  detail: ComponentDetail
  filter?: string
  open(panel: ComponentPanel): void
  /** Runs what needs no dialog, once the question is confirmed. */
  act(request: () => Promise<unknown>, notice: string, question?: ConfirmOptions): void
}

export interface ComponentDialogProps {
  id: string
  onClose(): void
  onDone(notice: string): void
}
