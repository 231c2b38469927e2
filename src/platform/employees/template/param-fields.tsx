import { useState } from 'react'
import type { PlatformMember } from '@/core/api/platform/companies'
import type { TemplateParameter } from '@/core/api/platform/templates'
import { matchesSearch, toggled } from '@/core/rules/lists'
import type { ParamValues } from '@/core/rules/platform/blueprint-versions'
import { parseIdList } from '@/core/rules/platform/delivery'
import { lookUp } from '@/core/rules/values'
import { IconButton } from '@/ui/button'
import { TextField } from '@/ui/console/fields'
import { FieldError, FieldGroup } from '@/ui/forms/form-field'
import { SearchField } from '@/ui/forms/search-field'
import { Checkbox } from '@/ui/forms/toggle'
import { CloseIcon } from '@/ui/icons'
import { muted } from '../../shared/records'

interface ParamFieldsProps {
  legend: string
  parameters: readonly TemplateParameter[]
  values: ParamValues
  members?: PlatformMember[]
  /** Hears the one value that changed. */
  onChange(change: ParamValues): void
}

export function TemplateParamFields({ legend, parameters, values, members = [], onChange }: ParamFieldsProps) {
  if (parameters.length === 0) return null
  return (
    <fieldset className="kv-section">
      <legend className="kv-hint mb-3 p-0">{legend}</legend>
      {parameters.map(({ name, description, required, kind }) => {
        const field = {
          label: `${description}${required ? '（必填）' : ''}`,
          value: lookUp(values, name) ?? '',
          onChange: (value: string) => onChange({ [name]: value }),
        }
        return kind === 'members' ? (
          <MemberPicker key={name} {...field} members={members} />
        ) : (
          <TextField key={name} {...field} maxLength={500} placeholder={name} />
        )
      })}
    </fieldset>
  )
}

export function resolveMemberSelection(value: string, members: readonly PlatformMember[]) {
  const ids = parseIdList(value)
  const memberOf = (id: string) => members.find(({ userId }) => userId === id)
  return { selected: ids.flatMap((id) => memberOf(id) ?? []), gone: ids.filter((id) => !memberOf(id)) }
}

export const toggleIdInList = (value: string, id: string): string => toggled(parseIdList(value), id).join(',')

const filterMembers = (members: readonly PlatformMember[], search: string) =>
  members.filter(({ displayName, email }) => matchesSearch(search, displayName, email))

interface MemberPickerProps {
  label: string
  value: string
  members: PlatformMember[]
  onChange(value: string): void
}

function MemberPicker({ label, value, members, onChange }: MemberPickerProps) {
  const [search, setSearch] = useState('')
  const { selected, gone } = resolveMemberSelection(value, members)
  const matches = filterMembers(members, search)
  const toggle = (id: string) => onChange(toggleIdInList(value, id))

  const chip = (id: string, member?: PlatformMember) => (
    <span key={id} className="kv-member-chip" data-gone={!member || undefined} title={member?.email ?? id}>
      {member?.displayName ?? '已不在本企业'}
      <small className="kv-cut">{member?.email ?? id}</small>
      <IconButton label={`移除 ${member?.displayName ?? id}`} onClick={() => toggle(id)}>
        <CloseIcon />
      </IconButton>
    </span>
  )

  return (
    <FieldGroup label={label}>
      <div aria-live="polite" className="kv-actions min-h-7">
        {selected.length + gone.length === 0 && <span className="kv-hint">未选择任何成员。</span>}
        {selected.map((member) => chip(member.userId, member))}
        {gone.map((id) => chip(id))}
      </div>
      {gone.length > 0 && (
        <FieldError>{`有 ${gone.length} 个已选编号不在这家企业的成员里（已离职、账号已删除或填错），保存会被拒绝：请点 × 移除。`}</FieldError>
      )}
      {members.length === 0 ? (
        <p className="kv-hint">这家企业还没有成员账号：客户开号、加入企业后才能在这里选。</p>
      ) : (
        <>
          <SearchField
            label={`搜索${label}`}
            placeholder="按姓名或邮箱搜索成员"
            value={search}
            onValueChange={setSearch}
            // Enter after a search must not submit the form around it.
            onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
          />
          <div className="kv-member-choices">
            {matches.map((member) => (
              <Checkbox
                key={member.userId}
                label={
                  <span className="kv-cut">
                    {member.displayName} {muted(member.email)}
                  </span>
                }
                checked={selected.includes(member)}
                onCheckedChange={() => toggle(member.userId)}
              />
            ))}
          </div>
          {matches.length === 0 && <p className="kv-hint">没有匹配「{search.trim()}」的成员。</p>}
        </>
      )}
    </FieldGroup>
  )
}
