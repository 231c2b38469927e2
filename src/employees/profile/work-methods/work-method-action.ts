import { errorMessage } from '@/core/errors'
import { translateOr, useTranslate } from '@/core/i18n'
import { workMethodErrorKey } from '@/core/rules/knowledge/work-methods'
import { errorCode } from '@/core/transport/api-error'
import { useRequest } from '@/ui/use-request'

/** For what failed with this message and, if the server gave one, this code. */
export function useWorkMethodErrorText() {
  const t = useTranslate()
  return (error: string, code: string | undefined) =>
    translateOr(t, workMethodErrorKey(code), t('wm.err.failed', { error }))
}

/** The list is read again after a failure too: somebody else may have settled the matter meanwhile. */
export function useWorkMethodAction(onChanged: () => void) {
  const textOf = useWorkMethodErrorText()
  const { busy, error, run } = useRequest((failure) => textOf(errorMessage(failure), errorCode(failure)))
  return { busy, error, act: (request: () => Promise<unknown>) => run(() => request().finally(onChanged)) }
}
