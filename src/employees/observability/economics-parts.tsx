import type { ReactNode } from 'react'
import type { ModelPrice } from '@/core/api/employees/observability'
import { useBaseTranslate } from '@/core/i18n'
import { Badge } from '@/ui/badge'
import { Card } from '@/ui/card'
import { type Column, DataTable } from '@/ui/table/data-table'
import { Hint, Section } from '../parts'
import { isSmallBrainModel } from './figures'

const STAT_TONES = { pos: 'kv-text-green', neg: 'kv-text-red', warn: 'kv-text-amber' }

export function EconomicsStat({
  label,
  value,
  sub,
  tone,
}: {
  label: string
  value: ReactNode
  sub: string
  tone?: keyof typeof STAT_TONES | false
}) {
  return (
    <Card className="kv-economics-stat">
      <span className="kv-secondary">{label}</span>
      <b className={tone ? STAT_TONES[tone] : undefined}>{value}</b>
      <Hint>{sub}</Hint>
    </Card>
  )
}

export const textColumn = <Row,>(head: string, cell: (row: Row) => ReactNode): Column<Row> => ({
  key: head,
  head,
  cell,
})
export const numberColumn: typeof textColumn = (head, cell) => ({ ...textColumn(head, cell), numeric: true })

interface FigureTableProps<Row> {
  title: string
  note?: string | false
  footnote?: string
  rows: readonly Row[] | undefined
  rowKey(row: Row): string
  columns: Column<Row>[]
}

/** Nothing at all without rows. */
export function FigureTable<Row>({ title, note, footnote, ...table }: FigureTableProps<Row>) {
  if (!table.rows?.length) return null
  return (
    <Section title={title} count={note}>
      <DataTable label={title} empty={null} {...table} />
      {footnote && <Hint>{footnote}</Hint>}
    </Section>
  )
}

export function ModelPriceTable({
  title,
  tierHead,
  prices,
}: {
  title: string
  tierHead: string
  prices: ModelPrice[] | undefined
}) {
  const t = useBaseTranslate()
  const isSmall = ({ role, model }: ModelPrice) => (role ? role === 'triage' : isSmallBrainModel(model))
  return (
    <FigureTable<ModelPrice>
      title={title}
      rows={prices}
      rowKey={({ role, model }) => `${role}:${model}`}
      columns={[
        textColumn(tierHead, (price) => (
          <Badge tone={isSmall(price) ? 'gray' : 'blue'}>{t(isSmall(price) ? 'obs.tierSmall' : 'obs.tierBig')}</Badge>
        )),
        textColumn(t('obs.colModel'), ({ model }) => model),
        numberColumn(t('obs.colInput'), ({ inPer1M }) => `$${inPer1M}`),
        numberColumn(t('obs.colCacheRead'), ({ cachedInPer1M }) => `$${cachedInPer1M}`),
        numberColumn(t('obs.colOutput'), ({ outPer1M }) => `$${outPer1M}`),
        {
          key: 'estimated',
          cell: ({ estimated }) =>
            estimated && (
              <Badge tone="amber" compact>
                {t('obs.est')}
              </Badge>
            ),
        },
      ]}
    />
  )
}
