// Giving computers a target version. Nothing is set without a preflight of exactly what is chosen.
import { useState } from 'react'
import type {
  ComponentComputer,
  ComponentDetail,
  ComponentRelease,
  PreflightCheck,
} from '@/core/api/platform/components'
import { toggled } from '@/core/rules/lists'
import { runsOn } from '@/core/rules/platform/components'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { ChoiceField, TextField } from '@/ui/console/fields'
import { Checkbox } from '@/ui/forms/toggle'
import { PlatformAdminApi } from '../api'
import { addMissingIds } from '../connections/connection-texts'
import { ConsoleForm, SubmitRow } from '../shared/form'
import { lines, muted, RecordTable } from '../shared/records'
import { ErrorBanner, Outcome, SmallButton } from '../shared/widgets'
import { describePreflightReason, ReleaseStatusLabels } from './component-status'
import { describeComponentError } from './errors'
import type { ComponentDialogProps } from './tab-props'
import { useComponentAction } from './use-component-action'

const VERDICTS = {
  ok: { mark: '✓', title: '可以指定', look: 'kv-tone-green' },
  warn: { mark: '!', title: '可以指定，但要注意', look: 'kv-note-warn' },
  refuse: { mark: '✗', title: '发布前检查没通过', look: 'kv-note-alarm' },
}

const checkText = ({ verdict, reasons }: PreflightCheck) =>
  `${VERDICTS[verdict].mark} ${reasons.map(describePreflightReason).join('；') || '可以发布'}`

type TargetDialogProps = ComponentDialogProps & { detail: ComponentDetail }

export function PublishPreflightDialog({
  id,
  detail,
  release,
  onClose,
  onDone,
  onPartlyDone,
}: TargetDialogProps & { release: ComponentRelease; onPartlyDone(): Promise<void> }) {
  const { version, platform, arch, status } = release
  const { busy, error, run } = useComponentAction()
  const [selection, setSelection] = useState<string[]>([])
  const [checks, setChecks] = useState<PreflightCheck[] | null>(null)
  const [note, setNote] = useState('')
  const candidates = detail.computers.filter((each) => runsOn(release, each) && each.installedVersion !== version)
  const companies = new Map(candidates.map(({ companyId, companyName }) => [companyId, companyName]))
  const publishable = checks?.filter(({ verdict }) => verdict !== 'refuse') ?? []
  const checkOf = ({ computerId }: ComponentComputer) => checks?.find((each) => each.computerId === computerId)

  function select(ids: string[]) {
    setChecks(null)
    setSelection(ids)
  }

  async function preflight() {
    setChecks(null)
    setChecks((await PlatformAdminApi.componentPreflight(id, version, selection)).checks)
  }

  async function publish() {
    const failures = new Map<string, string>()
    for (const { computerId } of publishable) {
      const name = candidates.find((each) => each.computerId === computerId)?.computerName ?? computerId
      await PlatformAdminApi.setComponentTarget(computerId, id, { version, note: note.trim() || undefined }).catch(
        (failure) => failures.set(computerId, `${name}：${describeComponentError(failure)}`),
      )
    }
    if (failures.size > 0) {
      // Only what failed is left to be tried again.
      setSelection([...failures.keys()])
      setChecks(publishable.filter(({ computerId }) => failures.has(computerId)))
      await onPartlyDone()
      throw new Error([...failures.values()].join('；'))
    }
    onDone(`已为 ${publishable.length} 台电脑指定 ${version}。它们会在各自空闲时安装，失败自动回到当前版本。`)
  }

  function box(computer: ComponentComputer) {
    const { computerId, computerName } = computer
    const refused = checkOf(computer)?.verdict === 'refuse'
    return (
      <Checkbox
        ariaLabel={`发布到 ${computerName}`}
        disabled={refused}
        checked={selection.includes(computerId) && !refused}
        onCheckedChange={(on) => select(toggled(selection, computerId, on))}
      />
    )
  }

  function verdict(computer: ComponentComputer) {
    const check = checkOf(computer)
    return check ? checkText(check) : selection.includes(computer.computerId) ? muted('待检查') : null
  }

  const footer = (
    <>
      <Button disabled={busy || selection.length === 0} onClick={() => run(preflight)}>
        {busy && !checks ? '检查中…' : '发布前检查'}
      </Button>
      <Button variant="primary" disabled={busy || publishable.length === 0} onClick={() => run(publish)}>
        {busy && checks ? '发布中…' : `发布到 ${publishable.length} 台`}
      </Button>
    </>
  )
  return (
    <ConsoleDrawer
      wide
      title={`发布 ${version}（${ReleaseStatusLabels[status].label}）`}
      sub="选电脑 → 发布前检查 → 确认。默认一台都不选；检查不过的电脑勾不上。"
      busy={busy}
      footer={footer}
      onClose={onClose}
    >
      <fieldset disabled={busy} className="kv-console-form">
        {companies.size > 1 && (
          <fieldset aria-label="按企业全选" className="kv-actions kv-plain-group flex-wrap">
            {[...companies].map(([companyId, name]) => (
              <SmallButton
                key={companyId}
                onClick={() =>
                  select(
                    addMissingIds(
                      selection,
                      candidates.filter((each) => each.companyId === companyId).map((each) => each.computerId),
                    ),
                  )
                }
              >
                {name} 全选
              </SmallButton>
            ))}
          </fieldset>
        )}
        <RecordTable
          label="可以发布的电脑"
          rows={candidates}
          rowKey={({ computerId }) => computerId}
          empty={`没有可以发布的电脑：上报了这个平台（${platform}/${arch}）且还没装这个版本的电脑会列在这里。`}
          columns={[
            { key: 'box', head: '发布', cell: box },
            { key: 'name', head: '电脑', cell: (row) => lines(<b>{row.computerName}</b>, row.companyName) },
            { key: 'client', head: '官方软件', cell: (row) => row.clientVersion },
            { key: 'installed', head: '已装', cell: (row) => row.installedVersion },
            { key: 'check', head: '发布前检查', width: '40%', cell: verdict },
          ]}
        />
        {checks && (
          <TextField
            label="发布说明（进平台操作日志）"
            placeholder="例如：先在一台 Mac 上试 0.2.3"
            value={note}
            onChange={setNote}
          />
        )}
        {publishable.length > 0 && (
          <div className="kv-note kv-note-warn">
            <b>确认后</b>
            {`这 ${publishable.length} 台会在各自空闲时安装（没有员工在运行、没人接管桌面），失败自动回到当前版本并上报。`}
            {publishable.some(({ reasons }) => reasons.includes('updates_off')) &&
              ' 其中企业未开启组件自动更新的电脑只显示目标，需要手工安装。'}
          </div>
        )}
        <Outcome of={{ error }} />
      </fieldset>
    </ConsoleDrawer>
  )
}

export function ComputerComponentTargetDialog({
  id,
  detail,
  computer,
  onClose,
  onDone,
}: TargetDialogProps & { computer: ComponentComputer }) {
  const { computerId, computerName, companyName, installedVersion, clientVersion } = computer
  const { busy, error, run } = useComponentAction()
  const [version, setVersion] = useState(computer.targetVersion ?? '')
  const [check, setCheck] = useState<PreflightCheck>()
  const [note, setNote] = useState('')
  const releases = detail.releases.filter((each) => each.status !== 'withdrawn' && runsOn(each, computer))

  function choose(chosen: string) {
    setVersion(chosen)
    setCheck(undefined)
    if (chosen)
      run(async () => setCheck((await PlatformAdminApi.componentPreflight(id, chosen, [computerId])).checks[0]))
  }

  async function save() {
    await PlatformAdminApi.setComponentTarget(computerId, id, { version, note: note.trim() || undefined })
    onDone(`已为「${computerName}」指定 ${version}。`)
  }

  return (
    <ConsoleDrawer
      title={`为「${computerName}」指定版本`}
      sub={`${companyName} · 已装 ${installedVersion ?? '—'} · 官方软件 ${clientVersion ?? '—'}`}
      busy={busy}
      onClose={onClose}
    >
      <ConsoleForm label="指定版本" busy={busy} onSubmit={() => run(save)}>
        <p className="kv-hint">
          只能选已登记、未撤回、且有这台电脑平台构建的版本。电脑空闲时安装，失败回到当前版本；除了本机保留的上一版，不会降到比已装更低的版本。
        </p>
        <ChoiceField
          label="版本"
          none="选择版本…"
          value={version}
          onChange={choose}
          choices={releases.map((each) => [
            each.version,
            `${each.version}（${ReleaseStatusLabels[each.status].label}）`,
          ])}
        />
        {check && (
          <div role="status" className={`kv-note ${VERDICTS[check.verdict].look}`}>
            <b>{VERDICTS[check.verdict].title}</b>
            {checkText(check)}
          </div>
        )}
        <TextField label="说明（选填，进平台操作日志）" value={note} onChange={setNote} />
        <ErrorBanner error={error} />
        <SubmitRow disabled={!check || check.verdict === 'refuse'}>{busy ? '处理中…' : '指定这个版本'}</SubmitRow>
      </ConsoleForm>
    </ConsoleDrawer>
  )
}
