import type { SkillPack } from '@/core/api/platform/templates'
import { dotted } from '@/core/rules/lists'
import { dataUrlInfo, isDataUrl, withoutSkillsFolder } from '@/core/rules/platform/skill-files'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { InfoNote } from '@/ui/info-note'
import { SourceText } from '../shared/files'
import { formatDateTime } from '../shared/labels'
import { Subsection } from '../shared/widgets'

export function SkillPackContents({
  pack,
  onInstall,
  onClose,
}: {
  pack: SkillPack
  onInstall(): void
  onClose(): void
}) {
  const files = Object.entries(pack.skillProfile)
  return (
    <ConsoleDrawer
      wide
      title={pack.name}
      sub={dotted(pack.id, `v${pack.version}`, `发布于 ${formatDateTime(pack.createdAt)}`)}
      footer={
        <Button variant="primary" disabled={pack.status !== 'active'} onClick={onInstall}>
          安装给员工
        </Button>
      }
      onClose={onClose}
    >
      {pack.description && <p>{pack.description}</p>}
      <Subsection title={`包含的文件（${files.length}）`}>
        {files.map(([path, content]) => (
          <PackFile key={path} path={`skills/${withoutSkillsFolder(path)}`} content={content} />
        ))}
      </Subsection>
    </ConsoleDrawer>
  )
}

function PackFile({ path, content }: { path: string; content: string }) {
  const binary = isDataUrl(content) ? dataUrlInfo(content) : null
  return (
    <div className="kv-field kv-pack-file">
      <header>
        <code>{path}</code>
        <span className="kv-hint">
          {binary ? `二进制模板 · ${(binary.size / 1024).toFixed(1)} KB` : `${content.length} 字符`}
        </span>
      </header>
      {!binary && <SourceText>{content}</SourceText>}
      {binary?.isImage && <img src={content} alt={path} />}
      {binary && !binary.isImage && (
        <InfoNote>已打包的二进制资源（{binary.mime}），挂载后随技能一并交付给数字员工。</InfoNote>
      )}
    </div>
  )
}
