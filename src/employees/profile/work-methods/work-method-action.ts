import { errorMessage } from '@/core/errors'
import { useTranslate } from '@/core/i18n'
import { workMethodErrorKey } from '@/core/rules/knowledge/work-methods'
import { errorCode } from '@/core/transport/api-error'
import { useAction } from '@/ui/use-action'

/** The list is read again after a failure too: somebody else may have settled the matter meanwhile. */
export function useWorkMethodAction(onChanged: () => void) {
  const t = useTranslate()
  const { busy, error, run } = useAction((failure) => {
    const key = workMethodErrorKey(errorCode(failure))
    return key ? t(key) : t('wm.err.failed', { error: errorMessage(failure) })
  })
  return { busy, error, act: (request: () => Promise<unknown>) => run(() => request().finally(onChanged)) }
}
