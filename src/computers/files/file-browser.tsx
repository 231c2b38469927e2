import { type DragEvent, useEffect, useRef, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { useFileTransfers, useRunningTransfers } from '@/core/stores/file-transfers'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { IconArrowUp, IconPlus, IconRefresh } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { useComeback } from '../channels/use-comeback'
import { FolderContents } from './folder-contents'
import { RecentTransfers } from './recent-transfers'
import { TransferMeter } from './transfer-meter'
import { UsageFooter } from './usage-footer'
import { mayBrowse, transportBadge, workspaceFilesOf } from './workspace-files'
import './file-browser.css'

interface WorkspaceFileBrowserProps {
  /** Another computer or employee needs another `key`. */
  computerId: string
  agentId?: string
  employeeName?: string
  compact?: boolean
}

export function WorkspaceFileBrowser({ computerId, agentId, employeeName, compact }: WorkspaceFileBrowserProps) {
  const t = useTranslate()
  const [files] = useState(() => workspaceFilesOf(computerId, agentId))
  useEffect(() => {
    void files.load()
    return () => files.close()
  }, [files])
  const state = files.useStore()
  const { policy, listing, refreshing, transfers } = state
  const running = useRunningTransfers().filter(({ place }) => place === files.key)
  const failure = useFileTransfers(({ failures }) => failures[files.key])
  const error = state.error ?? failure
  useComeback(computerId, () => files.comeBack())
  const [isNaming, setNaming] = useState(false)
  const [isDraggedOver, setDraggedOver] = useState(false)
  const picker = useRef<HTMLInputElement>(null)
  const pick = () => picker.current?.click()

  const dropZone = {
    onDragOver(event: DragEvent) {
      if (!event.dataTransfer.types.includes('Files')) return
      event.preventDefault()
      setDraggedOver(true)
    },
    onDragLeave: () => setDraggedOver(false),
    onDrop(event: DragEvent) {
      event.preventDefault()
      setDraggedOver(false)
      void files.upload([...event.dataTransfer.files])
    },
  }

  return (
    <div className="kv-workspace-files" data-compact={compact || undefined} {...dropZone}>
      <header>
        <Breadcrumb folder={listing?.subpath ?? ''} onOpen={(folder) => files.list(folder)} />
        <TransportBadge text={transportBadge(state)} />
        <span className="kv-actions">
          {mayBrowse(policy) && (
            <Button
              size="small"
              variant="ghost"
              icon={<IconRefresh />}
              busy={refreshing}
              onClick={() => files.refresh()}
            >
              {t(refreshing ? 'files.refreshing' : 'files.refresh')}
            </Button>
          )}
          {listing && (
            <Button size="small" icon={<IconPlus />} aria-expanded={isNaming} onClick={() => setNaming(!isNaming)}>
              {t('files.newFolder')}
            </Button>
          )}
          <Button size="small" variant="primary" icon={<IconArrowUp />} onClick={pick}>
            {t('files.upload')}
          </Button>
        </span>
        <input
          ref={picker}
          type="file"
          multiple
          hidden
          onChange={({ currentTarget }) => {
            void files.upload([...(currentTarget.files ?? [])])
            currentTarget.value = ''
          }}
        />
      </header>

      {isNaming && <NewFolderRow onCreate={(name) => files.createFolder(name)} onClose={() => setNaming(false)} />}
      {running.map(({ isDownload, progress }, index) => {
        const sending = progress?.phase === 'delivering' ? t('files.delivering') : t('files.sending')
        const title = isDownload ? t('files.downloading') : sending
        return progress && <TransferMeter key={index} title={title} progress={progress} />
      })}
      {error && (
        <InfoNote tone="alarm" role="alert">
          {error}
        </InfoNote>
      )}

      <div className="kv-workspace-list" tabIndex={-1} data-dragged-over={isDraggedOver || undefined}>
        <FolderContents files={files} employeeName={employeeName} onPick={pick} onNewFolder={() => setNaming(true)} />
      </div>
      {transfers.length > 0 && <RecentTransfers transfers={transfers} employeeName={employeeName} />}
      <UsageFooter listing={listing} policy={policy} />
    </div>
  )
}

function Breadcrumb({ folder, onOpen }: { folder: string; onOpen(folder: string): void }) {
  const t = useTranslate()
  const names = folder.split('/').filter(Boolean)
  return (
    <nav aria-label={t('files.here')}>
      {[t('files.root'), ...names].map((name, depth) => (
        <span key={depth}>
          {depth > 0 && <i aria-hidden>/</i>}
          <button
            type="button"
            className="kv-cut"
            aria-current={depth === names.length ? 'location' : undefined}
            onClick={() => onOpen(names.slice(0, depth).join('/'))}
          >
            {name}
          </button>
        </span>
      ))}
    </nav>
  )
}

function TransportBadge({ text }: { text: string | null }) {
  const t = useTranslate()
  if (!text) return null
  const isDirect = text !== t('files.relay')
  const title = t(isDirect ? 'files.directHint' : 'files.relayHint')
  return (
    <Badge tone={isDirect ? 'green' : 'blue'} title={title} dot compact>
      {text}
    </Badge>
  )
}

function NewFolderRow({ onCreate, onClose }: { onCreate(name: string): Promise<boolean>; onClose(): void }) {
  const t = useTranslate()
  const [name, setName] = useState('')
  useEscapeToClose(onClose)
  return (
    <form onSubmit={submitting(async () => (await onCreate(name)) && onClose())}>
      <Input
        autoFocus
        aria-label={t('files.folderName')}
        placeholder={t('files.folderNameHint')}
        value={name}
        onChange={(event) => setName(event.target.value)}
      />
      <Button type="submit">{t('files.create')}</Button>
      <Button variant="ghost" onClick={onClose}>
        {t('files.cancel')}
      </Button>
    </form>
  )
}
