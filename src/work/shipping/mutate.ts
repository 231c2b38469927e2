import { captureShippingEvent } from './analytics'
import { useShipping } from './store'

type Change = Parameters<ReturnType<typeof useShipping.getState>['mutateSelected']>[0]

/** Changes the open feature, and counts the change once it is taken. */
export async function mutate(change: Change, ...event: Parameters<typeof captureShippingEvent> | []): Promise<boolean> {
  const isTaken = await useShipping.getState().mutateSelected(change)
  if (isTaken && event.length !== 0) captureShippingEvent(...event)
  return isTaken
}
