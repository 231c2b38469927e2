import { useState } from 'react'
import type { Budget } from '@/core/api/billing/budgets'
import { extendedApi } from '@/core/api/extended'
import { budgetErrorText } from '@/core/format/failures'
import { useTranslate } from '@/core/i18n'
import { askConfirmation } from '@/ui/layers/prompts'

export function useBudgetDelete({ id, label }: Budget, onDone: () => void) {
  const t = useTranslate()
  const [err, setErr] = useState<string | null>(null)

  async function remove(): Promise<void> {
    if (!(await askConfirmation({ message: t('bdg.deleteConfirm', { label }), destructive: true }))) return
    setErr(null)
    try {
      await extendedApi.deleteBudget(id)
      onDone()
    } catch (error) {
      setErr(budgetErrorText(error, t))
    }
  }

  return { err, remove }
}
