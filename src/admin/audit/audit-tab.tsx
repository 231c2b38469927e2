import type { AuditEvent } from '@/core/api/company/oversight'
import { extendedApi } from '@/core/api/extended'
import { formatMoment } from '@/core/format/time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { usePagedResource } from '@/core/paged-resource'
import { isOneOf } from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import { Card, CardHead } from '@/ui/card'
import { IconHistory } from '@/ui/icons'
import { LoadMore } from '@/ui/load-more'
import { type Column, DataTable } from '@/ui/table/data-table'
import { auditDetailText, CompanyAuditKinds } from './events'

const COMPANY_AUDIT_PAGE_SIZE = 50

type AuditPage = Awaited<ReturnType<typeof extendedApi.auditEvents>>

export function AdminAuditTab() {
  const t = useTranslate()
  const locale = useLocaleCode()
  const pages = usePagedResource<AuditPage>(
    'admin-audit',
    (last) => extendedApi.auditEvents({ limit: COMPANY_AUDIT_PAGE_SIZE, before: last?.nextBefore }),
    ({ nextBefore }) => nextBefore,
  )
  const columns: Column<AuditEvent>[] = [
    {
      key: 'time',
      head: t('adm.audit.col.time'),
      cell: ({ at }) => <span className="tabular-nums">{formatMoment(at, locale)}</span>,
    },
    {
      key: 'actor',
      head: t('adm.audit.col.actor'),
      cell: ({ actor }) =>
        actor ? (
          <>
            <b>{actor.name ?? actor.email ?? actor.userId}</b>
            {actor.email && <small>{actor.email}</small>}
          </>
        ) : (
          <span className="kv-none">{t('adm.audit.system')}</span>
        ),
    },
    {
      key: 'kind',
      head: t('adm.audit.col.kind'),
      cell: ({ kind }) => (
        <Badge tone="gray">{isOneOf(CompanyAuditKinds, kind) ? t(`adm.audit.kind.${kind}`) : kind}</Badge>
      ),
    },
    {
      key: 'detail',
      head: t('adm.audit.col.detail'),
      width: '50%',
      cell: ({ detail }) => <span className="kv-wrap kv-secondary">{auditDetailText(detail)}</span>,
    },
  ]

  return (
    <Card className="kv-audit kv-folding">
      <CardHead icon={<IconHistory />} title={t('adm.tab.audit')} />
      <DataTable
        label={t('adm.tab.audit')}
        columns={columns}
        rows={pages.data?.flatMap(({ rows }) => rows)}
        rowKey={({ id }) => id}
        empty={t('adm.audit.empty')}
        failure={pages.data ? undefined : pages}
      />
      <LoadMore pages={pages} label={t('adm.audit.more')} />
    </Card>
  )
}
