import { Pill } from '@/ui/console/pill'
import { PageHead } from '@/ui/page/page-head'
import { PlatformAdminApi } from '../api'
import { linkTo } from '../routing/navigation'
import { useAnswer } from '../shared/hooks'
import { lines, RecordTable } from '../shared/records'
import { ConsoleView, LoadState, RefreshButton, SectionCard } from '../shared/widgets'

const toVersions = (id: string) => linkTo({ page: 'component', id, tab: 'versions' })

export function ComponentsPage() {
  const list = useAnswer(PlatformAdminApi.components)
  return (
    <ConsoleView>
      <PageHead
        title="软件组件"
        sub="微信、电话等软件操作组件的版本、兼容范围和各电脑的安装情况。组件由 daemon 在电脑空闲时安装，只装验过签名的版本。"
      >
        <RefreshButton {...list} />
      </PageHead>
      <LoadState of={list} loading="正在加载组件…" />
      {list.data && (
        <SectionCard>
          <RecordTable
            label="软件组件"
            rows={list.data.components}
            rowKey={({ id }) => id}
            empty="本机程序登记表里还没有「平台下发组件」。"
            columns={[
              {
                key: 'name',
                head: '组件',
                cell: ({ id, name }) =>
                  lines(
                    <a className="kv-plain-link" {...toVersions(id)}>
                      <b>{name}</b>
                    </a>,
                    <code>{id}</code>,
                  ),
              },
              { key: 'stable', head: '正式版', cell: ({ stable }) => stable },
              { key: 'trial', head: '试用版', cell: ({ trial }) => trial },
              { key: 'installed', head: '已装电脑', cell: ({ installed }) => installed },
              {
                key: 'attention',
                head: '需要处理',
                cell: ({ id, attention }) =>
                  attention ? (
                    <a
                      className="kv-plain-link"
                      {...linkTo({ page: 'component', id, tab: 'computers', filter: 'attention' })}
                    >
                      <Pill tone="red">{attention} 台</Pill>
                    </a>
                  ) : null,
              },
              {
                key: 'open',
                cell: ({ id }) => (
                  <a className="kv-link" {...toVersions(id)}>
                    查看 ›
                  </a>
                ),
              },
            ]}
          />
        </SectionCard>
      )}
    </ConsoleView>
  )
}
