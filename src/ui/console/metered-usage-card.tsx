import { useState } from 'react'
import type { MeteredKind, MeteredUsageMonth } from '@/core/api/billing/credits'
import { formatAmount } from '@/core/format/numbers'
import { formatShanghaiDateTime } from '@/core/format/time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { sumCredits } from '@/core/rules/billing/credits'
import { sumOf } from '@/core/rules/lists'
import { Button } from '../button'
import { Card, CardHead } from '../card'
import { FieldError } from '../forms/form-field'
import { submitting } from '../forms/submitting'
import { Fact, Facts } from '../page/facts'
import { Fold } from '../page/fold'
import { LoadFailed, Skeleton } from '../states'
import { DataTable } from '../table/data-table'
import { useRequest } from '../use-request'
import { TextField } from './fields'

type EditQuota = (monthlyMinutes: number | null, note: string | null) => Promise<unknown>

interface MeteredUsageCardProps {
  data: MeteredUsageMonth | null
  error: string | null
  onRetry(): void
  /** Without it, the free minutes can't be changed. */
  onEditQuota?: EditQuota
}

const KIND_KEYS = {
  live_call: 'metered.calls',
  transcription: 'metered.transcriptions',
  phone_call: 'metered.phone',
} as const
const meteredKindKey = (kind: MeteredKind) => KIND_KEYS[kind] ?? KIND_KEYS.transcription
const msToMinutes = (ms: number) => Math.round(ms / 6000) / 10

/** One month of calls and recordings. Its host loads them. */
export function MeteredUsageCard({ data, error, onRetry, onEditQuota }: MeteredUsageCardProps) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const [editing, setEditing] = useState(false)
  const [note, setNote] = useState('')
  if (error || !data)
    return <Card>{error ? <LoadFailed error={error} onRetry={onRetry} /> : <Skeleton rows={2} />}</Card>

  const { month, summary, items, quota } = data
  const credits = (amount: string) => formatAmount(amount, locale) ?? '0'
  const title = t('metered.title', { month })

  function totalOf(kind: MeteredKind) {
    const rows = summary.filter((row) => row.kind === kind)
    const sum = (field: 'count' | 'measuredMs') => sumOf(rows, (row) => row[field])
    const line = t('metered.line', {
      n: sum('count'),
      m: msToMinutes(sum('measuredMs')),
      c: credits(sumCredits(rows.map((row) => row.credits))),
    })
    return (kind !== 'phone_call' || sum('count') > 0) && <Fact label={t(meteredKindKey(kind))}>{line}</Fact>
  }
  const kindColumn = {
    key: 'kind',
    head: t('metered.kind'),
    cell: (row: { kind: MeteredKind }) => t(meteredKindKey(row.kind)),
  }
  const whoColumn = {
    key: 'who',
    head: t('metered.employee'),
    cell: (row: { agentName: string | null }) => row.agentName ?? t('metered.company'),
  }

  return (
    <Card aria-label={title} className="grid grid-cols-1 gap-3">
      <CardHead
        title={title}
        extra={
          onEditQuota &&
          !editing && (
            <Button size="small" onClick={() => setEditing(true)}>
              {t('metered.editQuota')}
            </Button>
          )
        }
      />
      <Facts pairs>
        {totalOf('live_call')}
        {totalOf('transcription')}
        {totalOf('phone_call')}
        <Fact label={t('metered.interview')}>
          {t('metered.quota', { used: quota.usedMinutes, quota: quota.quotaMinutes, left: quota.remainingMinutes })}
        </Fact>
      </Facts>
      {editing && onEditQuota && (
        <QuotaEditor
          override={quota.overrideMinutes}
          note={note}
          onNoteChange={setNote}
          onSave={onEditQuota}
          onClose={() => setEditing(false)}
        />
      )}
      {summary.length > 0 && (
        <DataTable<(typeof summary)[number], string>
          label={title}
          rows={summary}
          rowKey={({ kind, agentId }) => `${kind}/${agentId}`}
          empty=""
          columns={[
            { ...kindColumn, cell: (row) => <span className="kv-wrap">{kindColumn.cell(row)}</span> },
            whoColumn,
            { key: 'count', head: t('metered.count'), numeric: true, wideOnly: true, cell: (row) => row.count },
            { key: 'minutes', head: t('metered.minutes'), numeric: true, cell: (row) => msToMinutes(row.measuredMs) },
            {
              key: 'free',
              head: t('metered.free'),
              numeric: true,
              wideOnly: true,
              cell: (row) => msToMinutes(row.freeMs),
            },
            { key: 'credits', head: t('metered.credits'), numeric: true, cell: (row) => credits(row.credits) },
          ]}
        />
      )}
      {items.length > 0 && (
        <Fold summary={t('metered.items', { n: items.length })}>
          {items.map((item) => (
            <p key={item.id} className="kv-row kv-row-flush">
              <span className="kv-row-main">
                {kindColumn.cell(item)} · {whoColumn.cell(item)} ·{' '}
                {t('metered.minutesN', { m: msToMinutes(item.measuredMs) })}
                <span className="kv-row-meta">
                  {formatShanghaiDateTime(item.createdAt, locale)} · {t(`metered.rule.${item.rule}`)}
                </span>
              </span>
              {item.rule === 'billed' ? credits(item.credits) : '—'}
            </p>
          ))}
        </Fold>
      )}
      <p className="kv-hint">{t('metered.hint')}</p>
    </Card>
  )
}

interface QuotaEditorProps {
  override: number | null
  /** It outlasts the editor. */
  note: string
  onNoteChange(note: string): void
  onSave: EditQuota
  onClose(): void
}

function QuotaEditor({ override, note, onNoteChange, onSave, onClose }: QuotaEditorProps) {
  const t = useTranslate()
  const [minutes, setMinutes] = useState(String(override ?? ''))
  const { busy, error, run } = useRequest()

  const save = () => run(() => onSave(minutes.trim() ? Number(minutes) : null, note.trim() || null).then(onClose))

  return (
    <form className="flex flex-wrap items-end gap-3" onSubmit={submitting(save)}>
      <TextField
        label={t('metered.quotaMinutes')}
        autoFocus
        inputMode="numeric"
        pattern="\s*\d*\s*"
        placeholder={t('metered.quotaDefault')}
        value={minutes}
        onChange={setMinutes}
      />
      <TextField
        label={t('metered.quotaNote')}
        className="flex-1"
        maxLength={500}
        value={note}
        onChange={onNoteChange}
      />
      <Button type="submit" variant="primary" busy={busy}>
        {t('common.save')}
      </Button>
      <Button onClick={onClose}>{t('common.cancel')}</Button>
      {error && <FieldError>{error}</FieldError>}
    </form>
  )
}
