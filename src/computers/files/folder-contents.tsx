import type { WorkspaceEntry } from '@/core/api/computers/files'
import { formatByteSize } from '@/core/format/bytes'
import { Button, Spinner } from '@/ui/button'
import { IconArrowUp, IconDocument, IconFolder, IconLock, IconWarning } from '@/ui/icons'
import { takeLostFocus } from '@/ui/layers/focus'
import { EmptyState } from '@/ui/states'
import { mayBrowse, type WorkspaceFiles } from './workspace-files'

interface FolderContentsProps {
  files: WorkspaceFiles
  employeeName?: string
  onPick(): void
  onNewFolder(): void
}

/** The entries of the current folder, or why there are none to show. */
export function FolderContents({ files, employeeName, onPick, onNewFolder }: FolderContentsProps) {
  const { loading, policy, listing, error } = files.useState()
  const action = (label: string, onClick: () => void) => (
    <Button size="small" onClick={onClick}>
      {label}
    </Button>
  )

  if (loading) return <EmptyState icon={<Spinner />}>正在连接工作区…</EmptyState>
  if (!policy) {
    return (
      <EmptyState
        icon={<IconWarning />}
        hint={error ?? '服务端请求失败，请稍后重试。'}
        action={action('重试', () => files.load())}
      >
        暂时无法读取工作区文件配置
      </EmptyState>
    )
  }
  if (!mayBrowse(policy)) {
    return (
      <EmptyState icon={<IconLock />} hint={error ?? '当前企业未开启工作区大文件功能，或你暂无此员工电脑的操作权限。'}>
        暂不可浏览此工作区目录
      </EmptyState>
    )
  }
  if (!listing) {
    const hint = policy.allowSecureRelay
      ? `暂时无法读取目录列表（${error ?? '员工电脑离线或客户端待升级'}）。仍可使用「安全中转（自动加密）」（单文件上限 ${formatByteSize(policy.maxRelayFileBytes)}）先将文件加密暂存，待员工电脑上线后自动送达。`
      : '当前企业策略仅允许直连传输，正在尝试建立点对点直连。'
    const actions = (
      <>
        {action('选择大文件上传', onPick)}
        {action('重新连接', () => files.load())}
      </>
    )
    return (
      <EmptyState icon={<IconArrowUp />} hint={hint} action={actions}>
        拖拽大文件到这里即可传给 {employeeName || '数字员工'}
      </EmptyState>
    )
  }
  if (listing.entries.length === 0) {
    const actions = (
      <>
        {action('选择文件上传', onPick)}
        {action('新建文件夹', onNewFolder)}
      </>
    )
    return (
      <EmptyState icon={<IconFolder />} action={actions}>
        此目录为空。可直接拖入大文件上传到 {listing.subpath || 'inbox（工作区收件箱）'}。
      </EmptyState>
    )
  }
  return (
    // A new list for each folder, so that it starts at its top and takes the focus which the pressed row has lost.
    <ul key={listing.subpath} ref={takeLostFocus} tabIndex={-1} aria-label={listing.subpath || '工作区根目录'}>
      {listing.entries.map((entry) => (
        <EntryRow key={entry.relPath} entry={entry} files={files} />
      ))}
    </ul>
  )
}

function EntryRow({ entry, files }: { entry: WorkspaceEntry; files: WorkspaceFiles }) {
  const { name, relPath, kind, sizeBytes } = entry
  const isFolder = kind === 'dir'
  const download = () => files.download(entry)
  return (
    <li data-kind={kind}>
      <button type="button" title={name} onClick={isFolder ? () => files.list(relPath) : download}>
        {isFolder ? <IconFolder /> : <IconDocument />}
        <span className="kv-cut">{name}</span>
      </button>
      <small>{isFolder ? '目录' : formatByteSize(sizeBytes)}</small>
      {!isFolder && (
        <Button size="small" variant="ghost" aria-label={`下载 ${name}`} onClick={download}>
          下载
        </Button>
      )}
      <Button size="small" variant="ghost" aria-label={`删除 ${name}`} onClick={() => files.remove(entry)}>
        删除
      </Button>
    </li>
  )
}
