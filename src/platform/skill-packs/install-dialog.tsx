import { useState } from 'react'
import type { SkillPack } from '@/core/api/platform/templates'
import { errorMessage } from '@/core/errors'
import { groupBy, matchesSearch, toggled } from '@/core/rules/lists'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { SearchField } from '@/ui/forms/search-field'
import { Toggle } from '@/ui/forms/toggle'
import { reveal } from '@/ui/reveal'
import { EmptyState } from '@/ui/states'
import { PlatformAdminApi } from '../api'
import { useAction, useLoad } from '../shared/hooks'
import { ErrorBanner, StatusLine, Subsection } from '../shared/widgets'

interface InstallResult {
  id: string
  ok: boolean
  note: string
}

async function install({ id: packId, version: packVersion }: SkillPack, id: string): Promise<InstallResult> {
  try {
    const { filesWritten = 0 } = await PlatformAdminApi.mountSkillPack(id, {
      packId,
      packVersion,
      sourceKind: 'manual',
    })
    return { id, ok: true, note: `已写入 ${filesWritten} 个文件` }
  } catch (failure) {
    return { id, ok: false, note: errorMessage(failure) }
  }
}

interface SkillPackInstallDialogProps {
  pack: SkillPack
  onDone(notice: string): void
  onClose(): void
}

export function SkillPackInstallDialog({ pack, onDone, onClose }: SkillPackInstallDialogProps) {
  const fleet = useLoad(PlatformAdminApi.fleetEmployees, [])
  const [search, setSearch] = useState('')
  const [selected, setSelected] = useState<string[]>([])
  const [results, setResults] = useState<InstallResult[]>([])
  const { busy, error, run } = useAction()

  const employees = fleet.data?.employees.filter(({ departedAt }) => !departedAt) ?? []
  const found = employees.filter(({ name, companyName }) => matchesSearch(search, name, companyName))
  function nameOf(id: string) {
    const employee = employees.find((each) => each.id === id)
    return employee ? `${employee.companyName} · ${employee.name}` : id
  }

  async function installAll() {
    const outcomes: InstallResult[] = []
    setResults([])
    for (const id of selected) {
      outcomes.push(await install(pack, id))
      setResults([...outcomes])
    }
    if (outcomes.every(({ ok }) => ok)) onDone(`已将「${pack.name}」安装给 ${outcomes.length} 位数字员工。`)
  }

  return (
    <ConsoleDrawer
      wide
      title={`安装「${pack.name}」`}
      sub="勾选要安装该能力包的数字员工，一步完成"
      busy={!!busy}
      bar={<SearchField label="按企业名或员工姓名筛选…" value={search} onValueChange={setSearch} />}
      footer={
        <>
          <span className="kv-cut">已选 {selected.length} 位员工</span>
          <Button
            variant="primary"
            busy={!!busy}
            disabled={selected.length === 0}
            onClick={() => run('install', installAll)}
          >
            {busy ? '安装中…' : `确认安装到 ${selected.length} 位员工`}
          </Button>
        </>
      }
      onClose={onClose}
    >
      <ErrorBanner error={fleet.error ?? error} onRetry={fleet.reload} />
      {results.length > 0 && (
        <div ref={reveal} role="status" className="kv-note">
          <b>安装结果</b>
          {results.map(({ id, ok, note }) => (
            <p key={id}>{`${ok ? '✅' : '⚠\ufe0f'} ${nameOf(id)}：${note}`}</p>
          ))}
        </div>
      )}
      <StatusLine>{fleet.loading && !fleet.data && '正在加载在职数字员工…'}</StatusLine>
      {fleet.data && found.length === 0 && <EmptyState>没有找到匹配的在职数字员工。</EmptyState>}
      {[...groupBy(found, ({ companyName }) => companyName)].map(([company, staff]) => (
        <Subsection key={company} title={`${company}（${staff.length}）`}>
          <div className="kv-record-checks">
            {staff.map(({ id, name, blueprintName }) => (
              <Toggle
                key={id}
                label={name}
                description={blueprintName ?? '通用专员'}
                disabled={!!busy}
                checked={selected.includes(id)}
                onCheckedChange={(checked) => setSelected(toggled(selected, id, checked))}
              />
            ))}
          </div>
        </Subsection>
      ))}
    </ConsoleDrawer>
  )
}
