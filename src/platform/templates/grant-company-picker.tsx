import { useState } from 'react'
import type { CompanyList } from '@/core/api/platform/companies'
import type { CompanyBlueprintGrant } from '@/core/api/platform/rollout'
import { useResource } from '@/core/resource'
import { Button } from '@/ui/button'
import { submitting } from '@/ui/forms/submitting'
import { PagerButton } from '@/ui/table/pager-button'
import { useSettled } from '@/ui/use-settled'
import { PlatformAdminApi } from '../api'
import { ChoiceField, TextField } from '../shared/records'
import { LoadState, StatusLine } from '../shared/widgets'

const COMPANY_PICKER_PAGE_SIZE = 25

const isPersonalWorkspace = ({ id, periodStart }: CompanyList['companies'][number]) => id === 'personal' && !periodStart

interface GrantCompanyPickerProps {
  grants: CompanyBlueprintGrant[]
  disabled: boolean
  onGrant(companyId: string): void
}

export function GrantCompanyPicker({ grants, disabled, onGrant }: GrantCompanyPickerProps) {
  const [{ text, page, chosen }, setPick] = useState({ text: '', page: 0, chosen: '' })
  const search = useSettled(text.trim(), 180)
  // One row more than a page tells whether another follows.
  const loaded = useResource(search === text.trim() ? `platform-company-picker:${page}:${search}` : null, () =>
    PlatformAdminApi.companies(search, page * COMPANY_PICKER_PAGE_SIZE, COMPANY_PICKER_PAGE_SIZE + 1),
  )
  const rows = loaded.data?.companies ?? []
  const hasNext = rows.length > COMPANY_PICKER_PAGE_SIZE
  const holders = new Set(grants.flatMap(({ companyId, revokedAt }) => (revokedAt ? [] : companyId)))
  const offered = rows
    .slice(0, COMPANY_PICKER_PAGE_SIZE)
    .filter((row) => !isPersonalWorkspace(row) && !holders.has(row.id))
  const companyId = offered.some(({ id }) => id === chosen) ? chosen : ''
  const idle = disabled || !loaded.data
  const turn = (by: number) => () => setPick({ text, page: page + by, chosen: '' })

  return (
    <form aria-label="新增企业授权" className="kv-section" onSubmit={submitting(() => onGrant(companyId))}>
      <div className="grid items-end gap-3 sm:grid-cols-[1fr_1fr_auto]">
        <TextField
          label="查找企业"
          placeholder="企业名称、ID 或标识"
          maxLength={200}
          disabled={disabled}
          value={text}
          onChange={(value) => setPick({ text: value, page: 0, chosen: '' })}
        />
        <ChoiceField
          label="授权给企业"
          none={loaded.data || loaded.error ? '请选择企业' : '正在查询企业…'}
          disabled={idle}
          value={companyId}
          choices={offered.map(({ id, name }) => [id, name])}
          onChange={(id) => setPick({ text, page, chosen: id })}
        />
        <Button type="submit" variant="primary" className="h-10" disabled={disabled || !companyId}>
          授权
        </Button>
      </div>
      <LoadState of={loaded} />
      {loaded.data && offered.length === 0 && <StatusLine>本页没有可新增授权的企业。</StatusLine>}
      {(page > 0 || hasNext) && (
        <div className="kv-pager">
          <PagerButton disabled={idle || page === 0} onClick={turn(-1)}>
            上一页
          </PagerButton>
          <span role="status">第 {page + 1} 页</span>
          <PagerButton disabled={idle || !hasNext} onClick={turn(1)}>
            下一页
          </PagerButton>
        </div>
      )}
    </form>
  )
}
