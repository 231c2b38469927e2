import { useIsMobileLayout } from '@/core/device/window-size'
import { useResource } from '@/core/resource'
import { Button } from '@/ui/button'
import { FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { Select } from '@/ui/forms/select'
import { submitting } from '@/ui/forms/submitting'
import { Fold } from '@/ui/page/fold'
import { PlatformAdminApi } from '../api'
import { navigateConsole } from '../routing/navigation'
import type { ConsoleRoute } from '../routing/route'
import { DayField } from '../shared/form'
import { labelIn } from '../shared/labels'
import { useFields } from '../shared/use-fields'
import { LoadState } from '../shared/widgets'
import { AuditKindLabels } from './audit-labels'

const fieldsOf = ({ kind = '', actor = '', objectId = '', from = '', until = '', companyId = '' }: ConsoleRoute) => ({
  kind,
  actor,
  objectId,
  from,
  until,
  companyId,
  search: companyId,
})

export function AuditFilterBar({ route, kinds }: { route: ConsoleRoute; kinds: string[] }) {
  const { fields, input, choice, edit } = useFields(() => fieldsOf(route))
  const { search, ...filters } = fields
  const bare = { page: route.page, id: route.id, tab: route.tab }
  const isPlatform = route.page === 'audit'
  const found = useResource(isPlatform ? `audit-picker:${search}` : null, () =>
    PlatformAdminApi.companies(search.trim()),
  )
  const companies =
    found.data?.companies.map(({ id, name, slug }) => ({ value: id, label: `${name}（${slug}）` })) ?? []
  if (filters.companyId && !companies.some(({ value }) => value === filters.companyId))
    companies.unshift({ value: filters.companyId, label: filters.companyId })
  const offered = [...new Set([...kinds, filters.kind])]
    .filter(Boolean)
    .map((value) => ({ value, label: labelIn(AuditKindLabels, value) }))

  const apply = () =>
    navigateConsole(
      { ...bare, ...filters, actor: filters.actor.trim(), objectId: filters.objectId.trim() },
      { replace: true },
    )
  function clear() {
    edit(fieldsOf(bare))
    navigateConsole(bare, { replace: true })
  }

  const isMobile = useIsMobileLayout()
  const set = Object.values(fieldsOf({ ...route, companyId: isPlatform ? route.companyId : undefined })).filter(Boolean)
  const form = (
    <form
      data-kept
      aria-label="筛选日志"
      className="kv-card kv-card-pad kv-console-fields"
      onSubmit={submitting(apply)}
    >
      {isPlatform && (
        <>
          <FormField label="查找企业">
            <Input type="search" placeholder="企业名称或 ID" {...input('search')} />
          </FormField>
          <FormField label="企业">
            <Select options={[{ value: '', label: '全部企业' }, ...companies]} {...choice('companyId')} />
          </FormField>
        </>
      )}
      <FormField label="操作">
        <Select options={[{ value: '', label: '全部操作' }, ...offered]} {...choice('kind')} />
      </FormField>
      <FormField label="操作者 ID">
        <Input {...input('actor')} />
      </FormField>
      <FormField label="对象 ID">
        <Input {...input('objectId')} />
      </FormField>
      {/* Of a period that would end before it begins, the other day moves along. */}
      <DayField
        label="起始日（北京）"
        allowClear
        value={fields.from}
        onChange={(from) => edit({ from, until: fields.until && from > fields.until ? from : fields.until })}
      />
      <DayField
        label="截止日（北京）"
        allowClear
        value={fields.until}
        onChange={(until) => edit({ until, from: until && until < fields.from ? until : fields.from })}
      />
      <div className="kv-actions self-end">
        <Button type="submit" variant="primary">
          应用筛选
        </Button>
        <Button variant="ghost" onClick={clear}>
          清除筛选
        </Button>
      </div>
      {found.error && (
        <div className="col-span-full">
          <LoadState of={found} />
        </div>
      )}
    </form>
  )
  // Its seven fields would fill a phone's whole screen.
  return isMobile ? <Fold summary={set.length > 0 ? '筛选日志（已筛选）' : '筛选日志'}>{form}</Fold> : form
}
