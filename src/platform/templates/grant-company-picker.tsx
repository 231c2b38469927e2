import { useState } from 'react'
import type { CompanyList } from '@/core/api/platform/companies'
import type { CompanyBlueprintGrant } from '@/core/api/platform/rollout'
import { usePagedResource } from '@/core/paged-resource'
import { Button } from '@/ui/button'
import { TextField } from '@/ui/console/fields'
import { FormField } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { submitting } from '@/ui/forms/submitting'
import { useSettled } from '@/ui/use-settled'
import { PlatformAdminApi } from '../api'
import { LoadState, StatusLine } from '../shared/widgets'

const COMPANY_PICKER_PAGE_SIZE = 25
const MORE = '+'

const isPersonalWorkspace = ({ id, periodStart }: CompanyList['companies'][number]) => id === 'personal' && !periodStart

interface GrantCompanyPickerProps {
  grants: CompanyBlueprintGrant[]
  disabled: boolean
  onGrant(companyId: string): void
}

export function GrantCompanyPicker({ grants, disabled, onGrant }: GrantCompanyPickerProps) {
  const [{ text, chosen }, setPick] = useState({ text: '', chosen: '' })
  const search = useSettled(text.trim(), 180)
  const loaded = usePagedResource<CompanyList & { end: number }>(
    search === text.trim() ? `platform-company-picker:${search}` : null,
    async (last) => {
      const start = last?.end ?? 0
      const list = await PlatformAdminApi.companies(search, start, COMPANY_PICKER_PAGE_SIZE)
      return { ...list, end: start + list.companies.length }
    },
    ({ end, total }) => end < total,
  )
  const rows = loaded.data?.flatMap(({ companies }) => companies) ?? []
  const holders = new Set(grants.flatMap(({ companyId, revokedAt }) => (revokedAt ? [] : companyId)))
  const offered = rows.filter((row) => !isPersonalWorkspace(row) && !holders.has(row.id))
  const options = offered.map(({ id, name }) => ({ value: id, label: name, more: false }))
  if (loaded.hasMore) options.push({ value: MORE, label: '更多企业…', more: true })
  const companyId = offered.some(({ id }) => id === chosen) ? chosen : ''

  return (
    <form aria-label="新增企业授权" className="kv-section" onSubmit={submitting(() => onGrant(companyId))}>
      <div className="grid items-end gap-3 sm:grid-cols-[1fr_1fr_auto]">
        <TextField
          label="查找企业"
          type="search"
          placeholder="企业名称、ID 或标识"
          maxLength={200}
          disabled={disabled}
          value={text}
          onChange={(value) => setPick({ text: value, chosen: '' })}
        />
        <FormField label="授权给企业">
          <Select
            ariaLabel="授权给企业"
            disabled={disabled || !loaded.data}
            value={companyId}
            options={[{ value: '', label: loaded.data || loaded.error ? '请选择企业' : '正在查询企业…' }, ...options]}
            onValueChange={(id) => (id === MORE ? loaded.loadMore() : setPick({ text, chosen: id }))}
          />
        </FormField>
        <Button type="submit" variant="primary" className="h-10" disabled={disabled || !companyId}>
          授权
        </Button>
      </div>
      <LoadState of={loaded} />
      {loaded.data && options.length === 0 && <StatusLine>没有可新增授权的企业。</StatusLine>}
    </form>
  )
}
