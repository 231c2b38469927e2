import type { EngineSettings } from '@/core/api/platform/companies'
import { toggled } from '@/core/rules/lists'
import { confirmDialog } from '@/ui/console/confirm'
import { FieldGroup } from '@/ui/forms/form-field'
import { Checkbox } from '@/ui/forms/toggle'
import { InfoNote } from '@/ui/info-note'
import { DataTable } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import { useAction, useAnswer } from '../shared/hooks'
import { EngineLabels, labelIn } from '../shared/labels'
import { lines } from '../shared/records'
import { LoadState, Outcome, SectionCard } from '../shared/widgets'

const EngineBlockReasonLabels = {
  engine_not_enabled: '引擎未开通',
  engine_needs_own_computer: '在平台托管电脑上，或兼容档引擎不在员工专用电脑 / 员工虚拟机上',
}

const confirmRisk = (name: string, { text, version }: { text: string; version: string }) =>
  confirmDialog({
    title: `开通兼容档引擎「${name}」？`,
    okText: '已知晓风险，开通',
    body: (
      <>
        <p className="kv-prompt-message whitespace-pre-line">{text}</p>
        <p className="kv-hint">风险说明版本 {version}；确认人与时间会记入这家企业的操作日志。</p>
      </>
    ),
  })

export function EnginesPanel({ companyId }: { companyId: string }) {
  const loaded = useAnswer(PlatformAdminApi.engines, companyId)
  const { busy, error, notice, run } = useAction()
  const settings = loaded.data

  async function turn({ compatEnableable, risk }: EngineSettings, engine: string, on: boolean) {
    const name = labelIn(EngineLabels, engine)
    const isRisky = on && compatEnableable.includes(engine)
    if (isRisky && !(risk && (await confirmRisk(name, risk)))) return
    const acknowledge = isRisky && risk ? [{ engine, textVersion: risk.version }] : undefined
    async function save() {
      // Another operator may have turned others on or off since they were read.
      const { enabled } = await PlatformAdminApi.engines(companyId)
      await PlatformAdminApi.putEngines(companyId, toggled(enabled, engine, on), acknowledge)
      await loaded.reload()
    }
    await run(engine, save, `已${on ? '开通' : '停用'}「${name}」。`)
  }

  const boxes = (of: EngineSettings, engines: string[]) =>
    engines.map((engine) => (
      <Checkbox
        key={engine}
        label={labelIn(EngineLabels, engine)}
        checked={of.enabled.includes(engine)}
        disabled={!!busy}
        onCheckedChange={(on) => turn(of, engine, on)}
      />
    ))

  return (
    <SectionCard title="可用引擎">
      <p className="kv-hint">
        TVH 恒开。另外开通的引擎由客户自带账号或 key（不扣积分），并且只能放在员工专用电脑或员工虚拟机上。
        {settings &&
          (settings.enforced
            ? '「引擎开通管控」已打开，名单正在生效。'
            : '「引擎开通管控」未打开：名单暂不生效，员工电脑上装了哪个引擎都能用。')}
      </p>
      <LoadState of={loaded} loading="正在加载…" />
      <Outcome of={{ error, notice }} />
      {settings && (
        <FieldGroup label="开通引擎">
          <div className="flex flex-wrap gap-x-6">
            <Checkbox label="TVH" checked disabled onCheckedChange={() => {}} />
            {boxes(
              settings,
              settings.enableable.filter((engine) => !settings.compatEnableable.includes(engine)),
            )}
          </div>
        </FieldGroup>
      )}
      {settings && settings.compatEnableable.length > 0 && (
        <FieldGroup
          label="开通兼容档引擎"
          hint="兼容档（不经沙箱）：能读写所在电脑上的一切、能联网，物理电脑上还能访问客户内网；没有工具约束、没有知识库与企业连接。开通前会要求确认风险说明。"
        >
          <div className="flex flex-wrap gap-x-6">{boxes(settings, settings.compatEnableable)}</div>
        </FieldGroup>
      )}
      {settings && settings.affected.length > 0 && (
        <>
          <InfoNote tone="warn">
            {settings.enforced ? '以下员工因为引擎名单而停跑：' : '打开「引擎开通管控」后，以下员工会停跑：'}
          </InfoNote>
          <DataTable
            label="停跑的员工"
            rows={settings.affected}
            rowKey={(row) => row.agentId}
            empty=""
            columns={[
              { key: 'name', head: '员工', cell: (row) => lines(<b>{row.name}</b>, row.agentId) },
              { key: 'engine', head: '引擎', cell: (row) => labelIn(EngineLabels, row.engine) },
              { key: 'computer', head: '电脑', cell: (row) => row.computerId && <small>{row.computerId}</small> },
              { key: 'reason', head: '原因', cell: (row) => labelIn(EngineBlockReasonLabels, row.reason) },
            ]}
          />
        </>
      )}
    </SectionCard>
  )
}
