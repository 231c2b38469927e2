import { errorMessage } from '../errors'
import { translate } from '../i18n'
import { workItemTransitionErrorKey } from '../rules/work/work-items'
import { onContextChange } from '../session/session'
import { createStore } from '../store'
import { errorCode, upstreamErrorKey } from '../transport/api-error'

export type StatusTone = 'warn' | 'neutral'

interface StatusToast {
  text: string | null
  tone: StatusTone
  /** Numbers the lines, so that a dismissal planned for an older one spares the next. */
  seq: number
  show(text: string, tone?: StatusTone): void
  dismiss(seq: number): void
}

/** The one passing line in which any screen may say what became of an action. */
export const useStatusToast = createStore<StatusToast>((set, get) => ({
  text: null,
  tone: 'warn',
  seq: 0,
  show: (text, tone = 'warn') => set({ text, tone, seq: get().seq + 1 }),
  dismiss(seq) {
    if (seq === get().seq) set({ text: null })
  },
}))

onContextChange(() => useStatusToast.setState({ text: null }))

/** Says why the server refused, if the catalogue knows its reason. Returns whether it did. */
function toastUpstreamError(error: unknown): boolean {
  const key = upstreamErrorKey(errorCode(error))
  if (key) useStatusToast.getState().show(translate(key))
  return key !== undefined
}

/** Says what went wrong, whether or not the catalogue knows the reason. */
export function toastFailure(error: unknown): void {
  if (!toastUpstreamError(error)) useStatusToast.getState().show(errorMessage(error))
}

export function toastCardMoveError(error: unknown): boolean {
  const key = workItemTransitionErrorKey(errorCode(error))
  if (!key) return toastUpstreamError(error)
  useStatusToast.getState().show(translate('wi.cardMoveRefused') + translate(key))
  return true
}
