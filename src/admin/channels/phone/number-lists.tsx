import { type Ref, useState } from 'react'
import { type PhoneList, type PhoneNumberEntry, phoneApi } from '@/core/api/channels/phone'
import type { Resource } from '@/core/resource'
import { Button } from '@/ui/button'
import { TextField } from '@/ui/console/fields'
import { FormField } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { submitting } from '@/ui/forms/submitting'
import { ignoreLatePresses } from '@/ui/layers/stray-presses'
import { Skeleton } from '@/ui/states'
import { type AdminAction, useAdminAction } from '../../use-admin-action'
import { NoticeBox } from './parts'

const LISTS = [
  { value: 'allow', label: '白名单', empty: '还没有号码。' },
  { value: 'opt_out', label: '拒呼名单', empty: '没有号码。对方要求不再来电时会自动加入。' },
] as const

interface PhoneNumberListsProps {
  numbers: Resource<{ numbers: PhoneNumberEntry[] }>
  fieldRef: Ref<HTMLInputElement>
  changed(): void
}

export function PhoneNumberLists({ numbers: { data, error }, fieldRef, changed }: PhoneNumberListsProps) {
  const action = useAdminAction(changed)
  const [list, setList] = useState<PhoneList>('allow')
  const [number, setNumber] = useState('')
  const [label, setLabel] = useState('')
  const adding = action.busy === 'add'

  async function add() {
    if (!(await action.act('add', () => phoneApi.addNumber({ list, number, label: label || undefined })))) return
    // What was typed meanwhile is the next entry.
    setNumber((typed) => (typed === number ? '' : typed))
    setLabel((typed) => (typed === label ? '' : typed))
  }

  return (
    <>
      <p className="kv-hint">
        白名单：授权为「白名单号码」的员工只能打这些号码。拒呼名单：对方明确拒绝后加入，所有员工都不能再拨。系统只保存号码的加密摘要和尾号四位，保存后无法看到完整号码。
      </p>
      <form className="kv-phones-add" autoComplete="off" onSubmit={submitting(add)}>
        <FormField label="加入">
          <Select inputSize="sm" value={list} options={LISTS} onValueChange={setList} />
        </FormField>
        <TextField
          ref={fieldRef}
          label="号码"
          required
          inputSize="sm"
          inputMode="tel"
          placeholder="手机号，或带区号的固话"
          value={number}
          onChange={setNumber}
        />
        <TextField
          label="备注（谁的号码）"
          inputSize="sm"
          maxLength={100}
          placeholder="例如：供应商 · 王经理"
          value={label}
          onChange={setLabel}
        />
        <Button
          type="submit"
          variant="primary"
          busy={adding}
          disabled={!adding && (action.busy !== null || !number.trim())}
        >
          {adding ? '添加中…' : '添加'}
        </Button>
      </form>
      <NoticeBox>{action.error ?? error}</NoticeBox>
      {!data && !error && <Skeleton rows={2} />}
      {data && (
        <div className="kv-channel-pairs kv-phones-lists">
          {LISTS.map(({ value, label, empty }) => {
            const entries = data.numbers.filter((entry) => entry.list === value)
            return (
              <section key={value} aria-label={label}>
                <h3 className="kv-card-title mb-2">
                  {label} <small>{entries.length}</small>
                </h3>
                {entries.length === 0 && <p className="kv-channel-line kv-hint">{empty}</p>}
                <ul ref={ignoreLatePresses}>
                  {entries.map((entry) => (
                    <Entry key={entry.numberHash} entry={entry} action={action} />
                  ))}
                </ul>
              </section>
            )
          })}
        </div>
      )}
    </>
  )
}

function Entry({ entry, action: { busy, act } }: { entry: PhoneNumberEntry; action: AdminAction }) {
  const byCallee = entry.source === 'callee'
  return (
    <li className="kv-channel-line">
      <div className="kv-row-main">
        {entry.label ? <b className="kv-row-title">{entry.label}</b> : byCallee ? '对方要求不再来电' : '未备注'}
        <span className="kv-row-meta">
          尾号 {entry.last4 ?? '—'}
          {byCallee && entry.label && ' · 对方要求'}
        </span>
      </div>
      <Button
        size="small"
        variant="ghost"
        disabled={busy !== null}
        onClick={() => act('remove', () => phoneApi.removeNumber(entry))}
      >
        移除
      </Button>
    </li>
  )
}
