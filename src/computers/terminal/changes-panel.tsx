import type { TerminalGitState } from '@/core/api/computers/terminal-wire'
import { Button, IconButton } from '@/ui/button'
import { IconRefresh } from '@/ui/icons'
import { EmptyState } from '@/ui/states'
import { Marked } from './marks'
import type { TerminalPanel } from './panel'

const statusColour = (code: string) =>
  code.includes('D') ? 'red' : code.includes('A') || code === '??' ? 'green' : 'amber'

function lineColour(line: string) {
  if (/^(\+\+\+|---)/.test(line)) return undefined
  return line.startsWith('@@') ? 'kv-text-blue' : { '+': 'kv-text-green', '-': 'kv-text-red' }[line.charAt(0)]
}

export const changesLabel = (git: TerminalGitState | null) =>
  git?.files.length ? `变更 (${git.files.length})` : '变更'

export function ChangesPanel({ panel }: { panel: TerminalPanel }) {
  const git = panel.useState((state) => state.git)
  const removable = panel.host.controlling && git?.worktreeRel && git.sessionName
  return (
    <aside className="kv-changes" aria-label="工作区文件变更">
      <header className="kv-pane-head">
        <h3>工作区文件变更</h3>
        <IconButton label="刷新" onClick={panel.refreshGit}>
          <IconRefresh />
        </IconButton>
      </header>
      <div className="kv-actions kv-row-meta justify-between">
        {git?.branch && <Marked>{git.worktreeRel ? `🌿 ${git.branch}` : git.branch}</Marked>}
        {removable && (
          <Button
            size="small"
            variant="danger"
            title="结束该会话并删除其独立 Worktree 目录"
            onClick={() => panel.end(removable, 'remove_worktree')}
          >
            清理 Worktree
          </Button>
        )}
      </div>
      <Changes git={git} />
    </aside>
  )
}

function Changes({ git }: { git: TerminalGitState | null }) {
  if (!git) return <EmptyState>正在读取 /workspace 变更…</EmptyState>
  if (!git.isRepo)
    return <EmptyState>当前 `/workspace` 还不是 Git 仓库。初始化 Git 后这里会自动展示文件改动与 Diff。</EmptyState>
  if (git.files.length === 0) return <EmptyState>工作区干净，暂无未提交改动。</EmptyState>
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it
    <div className="kv-scroll" tabIndex={0}>
      <ul>
        {git.files.map(({ status, path }) => (
          <li key={path} title={path}>
            <b className={`kv-text-${statusColour(status)}`}>{status}</b>
            <span className="kv-cut">{path}</span>
          </li>
        ))}
      </ul>
      {git.diffPreview && (
        <>
          <h3 className="kv-label-small">Diff 预览</h3>
          <pre>
            {git.diffPreview
              .trimEnd()
              .split('\n')
              .map((line, index) => (
                <div key={index} className={lineColour(line)}>
                  {line || ' '}
                </div>
              ))}
          </pre>
        </>
      )}
    </div>
  )
}
