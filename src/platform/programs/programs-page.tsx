import type { LocalProgram, ProgramRegistry } from '@/core/api/platform/computers'
import { Fact, Facts } from '@/ui/page/facts'
import { Fold } from '@/ui/page/fold'
import { PageHead } from '@/ui/page/page-head'
import { PlatformAdminApi } from '../api'
import { linkTo } from '../routing/navigation'
import { useAnswer } from '../shared/hooks'
import { labelIn, statusLabel } from '../shared/labels'
import { lines, muted, RecordTable } from '../shared/records'
import { ConsoleView, LoadState, SectionCard } from '../shared/widgets'
import { versionsByBlueprint } from '../templates/blueprint-groups'

const ProgramSourceLabels = { system: '电脑自带', runtime_pack: '随运行环境分发', component: '平台签名组件' }
const ProgramCredentialLabels = { none: '不需要凭据', parameterized: '参数化（短期令牌，随连接器 git 凭据助手上线）' }
const OsLabels = { darwin: 'macOS', win32: 'Windows', linux: 'Linux' }

export function ProgramsSection() {
  const registry = useAnswer(PlatformAdminApi.programs)
  return (
    <ConsoleView>
      <PageHead title="本机程序" sub="模板声明的本机程序与各电脑的检测结果，只读。" />
      <LoadState of={registry} loading="正在加载本机程序…" />
      {registry.data && <ProgramsPage {...registry.data} />}
    </ConsoleView>
  )
}

function ProgramsPage({ programs, coverage }: ProgramRegistry) {
  const figures = coverage ?? programs[0]?.computers
  return (
    <SectionCard
      title={
        figures && (figures.total ? `${figures.total} 台电脑中，${figures.reporting} 台已上报` : '暂无可统计的电脑')
      }
    >
      {figures && (
        <p className="kv-hint">
          {figures.total > figures.reporting && `${figures.total - figures.reporting} 台尚未上报。`}
          {coverage && coverage.total > 0 && `最近 24 小时有 ${coverage.reportedLast24Hours} 台上报。`}
          检测数取每台未撤销电脑最近一次上报的程序清单。
        </p>
      )}
      <RecordTable
        label="本机程序"
        rows={programs}
        rowKey={({ id }) => id}
        empty="还没有登记任何本机程序。"
        columns={[
          {
            key: 'program',
            head: '程序 / 来源',
            phoneLabel: '程序 / 来源',
            width: '45%',
            cell: (program) => <ProgramFacts {...program} />,
          },
          { key: 'templates', head: '模板引用', width: '35%', cell: (program) => <ProgramTemplateRefs {...program} /> },
          {
            key: 'detected',
            head: '检测到的电脑',
            cell: ({ computers, platforms = [] }) =>
              lines(
                computers.reporting ? `${computers.detected} 台` : muted('暂无检测数据'),
                platforms.length > 0 && `仅 ${platforms.map((each) => labelIn(OsLabels, each)).join('、')}`,
              ),
          },
        ]}
      />
      {programs.length > 0 && (
        <Fold summary="模板在什么时候检查程序？">
          <p className="kv-hint">
            模板用 requires.programs
            声明它需要的程序。企业打开「本机程序检查」后，交付、升级和换绑员工时都会核对这份清单：平台托管电脑缺少必需的程序会拦下交付，客户自有电脑只给提醒，交付照常进行。登记表随产品发版更新。
          </p>
        </Fold>
      )}
    </SectionCard>
  )
}

function ProgramFacts({ id, name, description, macosApp, bin, license, credential, distribution }: LocalProgram) {
  return lines(
    <Fold summary={<b>{name}</b>}>
      <p>{description}</p>
      <Facts>
        <Fact label="标识">
          <code>{id}</code>
        </Fact>
        <Fact label={macosApp ? 'Mac 应用' : '检测命令'}>
          <code>{macosApp ?? bin}</code>
        </Fact>
        <Fact label="许可证">{license}</Fact>
        <Fact label="凭据">{labelIn(ProgramCredentialLabels, credential)}</Fact>
      </Facts>
    </Fold>,
    <>
      {labelIn(ProgramSourceLabels, distribution)}{' '}
      {distribution === 'component' && (
        <a className="kv-link" {...linkTo({ page: 'component', id, tab: 'versions' })}>
          版本与发布 ›
        </a>
      )}
    </>,
  )
}

function ProgramTemplateRefs({ templates }: LocalProgram) {
  if (templates.length === 0) return muted('暂无模板引用')
  const groups = versionsByBlueprint(templates)
  return (
    <Fold summary={`${groups.size} 个模板 · ${templates.length} 个版本`}>
      {[...groups].map(([id, versions]) => (
        <Fold
          key={id}
          summary={
            <>
              {versions[0]?.name} {muted(`${versions.length} 个版本`)}
            </>
          }
        >
          <ul>
            {versions.map(({ name, version, status }) => (
              <li key={version}>
                <a className="kv-link" {...linkTo({ page: 'blueprints', id, version, tab: 'detail' })}>
                  <span className="kv-sr">{`${name} v${version}（${statusLabel(status)}）`}</span>
                  <span aria-hidden>
                    v{version} · {statusLabel(status)}
                  </span>
                </a>
              </li>
            ))}
          </ul>
        </Fold>
      ))}
    </Fold>
  )
}
