import type { Budget } from '@/core/api/billing/budgets'
import { extendedApi } from '@/core/api/extended'
import { budgetErrorText } from '@/core/format/failures'
import { useTranslate } from '@/core/i18n'
import { askConfirmation } from '@/ui/layers/prompts'
import { useRequest } from '@/ui/use-request'

export function useBudgetDelete({ id, label }: Budget, onDone: () => void) {
  const t = useTranslate()
  const { error: err, run } = useRequest((failure) => budgetErrorText(failure, t))

  async function remove(): Promise<void> {
    if (await askConfirmation({ message: t('bdg.deleteConfirm', { label }), destructive: true }))
      await run(() => extendedApi.deleteBudget(id), onDone)
  }

  return { err, remove }
}
