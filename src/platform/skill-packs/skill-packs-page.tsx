import { useState } from 'react'
import type { SkillPack } from '@/core/api/platform/templates'
import { dotted, matchesSearch } from '@/core/rules/lists'
import { skillNamesFromFiles } from '@/core/rules/platform/skill-files'
import type { Tone } from '@/core/rules/tone'
import { lookUp } from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Card } from '@/ui/card'
import { Pill } from '@/ui/console/pill'
import { SearchField } from '@/ui/forms/search-field'
import { PageHead, Toolbar } from '@/ui/page/page-head'
import { EmptyState } from '@/ui/states'
import { PlatformAdminApi } from '../api'
import { useLoad } from '../shared/hooks'
import { statusLabel } from '../shared/labels'
import { Shelf } from '../shared/shelf'
import { ConsoleView, LoadState, Outcome, SmallButton } from '../shared/widgets'
import { SkillPackInstallDialog } from './install-dialog'
import { SkillPackContents } from './pack-contents'
import { SkillPackKindIcon, skillPackKind } from './pack-icons'
import { SkillPackUploadForm } from './upload-form'
import './skill-packs.css'

type Drawer = { kind: 'upload' } | { kind: 'contents' | 'install'; pack: SkillPack }

const STATUS_TONES: Record<string, Tone> = { active: 'green', draft: 'amber' }

const matches = ({ name, id, description, skillProfile }: SkillPack, search: string) =>
  matchesSearch(search, name, id, description, ...skillNamesFromFiles(skillProfile))

export function SkillPacksPage() {
  const list = useLoad(PlatformAdminApi.skillPacks, [])
  const [search, setSearch] = useState('')
  const [drawer, setDrawer] = useState<Drawer | null>(null)
  const [notice, setNotice] = useState<string | null>(null)
  const packs = list.data?.packs ?? []
  const shown = packs.filter((pack) => matches(pack, search))
  const upload = () => setDrawer({ kind: 'upload' })
  const close = () => setDrawer(null)

  function done(text: string) {
    close()
    setNotice(text)
  }
  function published({ name, version, status }: SkillPack) {
    const outcome =
      status === 'draft' ? '已存为草稿，草稿不能安装给员工。' : '已上架，点击卡片上的「安装给员工」即可使用。'
    done(`能力包「${name}」（v${version}）${outcome}`)
    list.reload()
  }

  return (
    <ConsoleView>
      <PageHead
        title="能力包"
        sub="把研究、产品、设计或企业 SOP 的经验打包成可插拔的能力，一键安装给任意通用数字员工，不会覆盖它的岗位说明和自己学到的工作方法。"
      >
        <Button variant="primary" onClick={upload}>
          + 上传能力包
        </Button>
      </PageHead>
      <Toolbar>
        <SearchField label="搜索能力包或技能…" value={search} onValueChange={setSearch} />
      </Toolbar>
      <LoadState of={list} loading="正在加载能力包市场…" />
      <Outcome of={{ notice }} />
      <Shelf>
        {shown.map((pack) => (
          <SkillPackCard key={`${pack.id}:${pack.version}`} pack={pack} onOpen={(kind) => setDrawer({ kind, pack })} />
        ))}
      </Shelf>
      {list.data && packs.length === 0 && (
        <EmptyState
          icon={<SkillPackKindIcon kind="generic" size={28} />}
          hint="拖入一个 .skill 或 .zip 压缩包即可快速上架，然后一键安装给任意企业的数字员工。"
          action={<Button onClick={upload}>+ 上传第一个能力包</Button>}
        >
          还没有上架能力包
        </EmptyState>
      )}
      {packs.length > 0 && shown.length === 0 && (
        <EmptyState icon={<SkillPackKindIcon kind="generic" size={28} />} hint="试试换个关键词搜索。">
          没有找到匹配的能力包
        </EmptyState>
      )}
      {drawer?.kind === 'contents' && (
        <SkillPackContents
          pack={drawer.pack}
          onInstall={() => setDrawer({ ...drawer, kind: 'install' })}
          onClose={close}
        />
      )}
      {drawer?.kind === 'install' && <SkillPackInstallDialog pack={drawer.pack} onDone={done} onClose={close} />}
      {drawer?.kind === 'upload' && <SkillPackUploadForm packs={packs} onDone={published} onClose={close} />}
    </ConsoleView>
  )
}

function SkillPackCard({ pack, onOpen }: { pack: SkillPack; onOpen(kind: 'contents' | 'install'): void }) {
  const { name, version, status, description, skillProfile } = pack
  const { kind, background, color } = skillPackKind(pack)
  return (
    <Card aria-label={`${name} v${version}`}>
      <div className="kv-shelf-head">
        <span className="kv-tile" style={{ background, color }}>
          <SkillPackKindIcon kind={kind} />
        </span>
        <div className="kv-row-main">
          <h2 className="line-clamp-2">{name}</h2>
          <span className="kv-row-meta line-clamp-2">
            {dotted(...skillNamesFromFiles(skillProfile), `${Object.keys(skillProfile).length} 个文件`)}
          </span>
        </div>
        <div className="kv-badges">
          <Badge tone="gray">v{version}</Badge>
          <Pill tone={lookUp(STATUS_TONES, status) ?? 'gray'}>{statusLabel(status)}</Pill>
        </div>
      </div>
      <p className="kv-secondary line-clamp-3">{description || '通用可复用岗位能力包，挂载后即可在员工工作区生效。'}</p>
      <footer>
        <SmallButton disabled={status !== 'active'} onClick={() => onOpen('install')}>
          安装给员工
        </SmallButton>
        <SmallButton variant="ghost" onClick={() => onOpen('contents')}>
          查看内容
        </SmallButton>
      </footer>
    </Card>
  )
}
