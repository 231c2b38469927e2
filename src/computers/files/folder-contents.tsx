import type { WorkspaceEntry } from '@/core/api/computers/files'
import { formatByteSize } from '@/core/format/bytes'
import { useTranslate } from '@/core/i18n'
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
  const t = useTranslate()
  const { loading, policy, listing, error } = files.useStore()
  const action = (label: string, onClick: () => void) => (
    <Button size="small" onClick={onClick}>
      {label}
    </Button>
  )

  if (loading) return <EmptyState icon={<Spinner />}>{t('files.connecting')}</EmptyState>
  if (!policy) {
    return (
      <EmptyState
        icon={<IconWarning />}
        hint={error ?? t('files.policyFailedHint')}
        action={action(t('files.retry'), () => files.load())}
      >
        {t('files.policyFailed')}
      </EmptyState>
    )
  }
  if (!mayBrowse(policy)) {
    return (
      <EmptyState icon={<IconLock />} hint={error ?? t('files.closedHint')}>
        {t('files.closed')}
      </EmptyState>
    )
  }
  if (!listing) {
    const hint = policy.allowSecureRelay
      ? t('files.unlistedRelay', {
          reason: error ?? t('files.unlistedReason'),
          size: formatByteSize(policy.maxRelayFileBytes),
        })
      : t('files.directOnly')
    const actions = (
      <>
        {action(t('files.pickLarge'), onPick)}
        {action(t('files.reconnect'), () => files.load())}
      </>
    )
    return (
      <EmptyState icon={<IconArrowUp />} hint={hint} action={actions}>
        {t('files.unlisted', { name: employeeName || t('files.employee') })}
      </EmptyState>
    )
  }
  if (listing.entries.length === 0) {
    const actions = (
      <>
        {action(t('files.pick'), onPick)}
        {action(t('files.newFolder'), onNewFolder)}
      </>
    )
    return (
      <EmptyState icon={<IconFolder />} action={actions}>
        {t('files.empty', { folder: listing.subpath || t('files.inbox') })}
      </EmptyState>
    )
  }
  return (
    // A new list for each folder, so that it starts at its top and takes the focus which the pressed row has lost.
    <ul key={listing.subpath} ref={takeLostFocus} tabIndex={-1} aria-label={listing.subpath || t('files.root')}>
      {listing.entries.map((entry) => (
        <EntryRow key={entry.relPath} entry={entry} files={files} />
      ))}
    </ul>
  )
}

function EntryRow({ entry, files }: { entry: WorkspaceEntry; files: WorkspaceFiles }) {
  const t = useTranslate()
  const { name, relPath, kind, sizeBytes } = entry
  const isFolder = kind === 'dir'
  const download = () => files.download(entry)
  return (
    <li data-kind={kind}>
      <button type="button" title={name} onClick={isFolder ? () => files.list(relPath) : download}>
        {isFolder ? <IconFolder /> : <IconDocument />}
        <span className="kv-cut">{name}</span>
      </button>
      <small>{isFolder ? t('files.folder') : formatByteSize(sizeBytes)}</small>
      {!isFolder && (
        <Button size="small" variant="ghost" aria-label={t('files.downloadNamed', { name })} onClick={download}>
          {t('files.download')}
        </Button>
      )}
      <Button
        size="small"
        variant="ghost"
        aria-label={t('files.deleteNamed', { name })}
        onClick={() => files.remove(entry)}
      >
        {t('files.delete')}
      </Button>
    </li>
  )
}
