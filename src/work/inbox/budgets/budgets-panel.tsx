import { useState } from 'react'
import type { Budget } from '@/core/api/billing/budgets'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import type { Slots } from '@/core/slots'
import { refreshApprovalBadges } from '@/core/stores/badges'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { IconCoins, IconPlus } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { InboxPage } from '../inbox-page'
import { BudgetForm } from './budget-form'
import { BudgetCard, BudgetTable } from './budget-views'
import './budgets.css'

export function BudgetsPage({ mobile = false }: Slots['BudgetsPage']) {
  const t = useTranslate()
  return (
    <InboxPage title={t('bdg.title')} intro={t('bdg.intro')} slogan={t('bdg.slogan')}>
      <BudgetsPanel compact={mobile} />
    </InboxPage>
  )
}

export function BudgetsPanel({ compact = false }: Slots['BudgetsPanel']) {
  const t = useTranslate()
  const { data, error, reload } = useResource('budgets', extendedApi.budgets)
  const [open, setOpen] = useState<Budget | 'new' | null>(null)
  const edited = data?.budgets.find(({ id }) => open !== 'new' && id === open?.id)
  const hasForm = open === 'new' || edited !== undefined

  // A change may raise an alert, or cancel a request for more credits.
  function onChanged() {
    reload()
    refreshApprovalBadges()
  }

  const form = data && hasForm && (
    <BudgetForm
      key={edited?.id}
      budget={edited}
      approvalAvailable={data.approvalAvailable}
      onDone={(saved) => {
        setOpen(null)
        if (saved) onChanged()
      }}
    />
  )
  const add = data?.canManage && !hasForm && (
    <Button size="small" icon={<IconPlus />} onClick={() => setOpen('new')}>
      {t('bdg.add')}
    </Button>
  )

  function list({ budgets, canManage }: NonNullable<typeof data>) {
    const controls = { canManage, onEdit: setOpen, onChanged }
    if (budgets.length === 0) return <EmptyState icon={<IconCoins />}>{t('bdg.empty')}</EmptyState>
    if (!compact) return <BudgetTable budgets={budgets} {...controls} />
    return (
      <ul className="kv-inbox-list">
        {budgets.map((budget) => (
          <li key={budget.id}>{budget === edited ? form : <BudgetCard budget={budget} {...controls} />}</li>
        ))}
      </ul>
    )
  }

  return (
    <Card className="kv-budgets kv-folding" aria-label={t('bdg.title')}>
      <CardHead icon={<IconCoins />} title={t('bdg.title')} extra={add} />
      {!data && (error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={2} />)}
      {data && (
        <>
          {!data.canManage && <InfoNote>{t('bdg.readOnly')}</InfoNote>}
          {!(compact && edited) && form}
          {list(data)}
          <p className="kv-hint">{t('bdg.note')}</p>
        </>
      )}
    </Card>
  )
}
