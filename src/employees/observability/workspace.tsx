import { Fragment, type ReactNode, useState } from 'react'
import { api } from '@/core/api'
import { withMember } from '@/core/collections'
import { formatWorkspaceFileSize } from '@/core/format/bytes'
import { useBaseTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import type { Tone } from '@/core/rules/tone'
import { lookUp } from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import type { SelectOption } from '@/ui/forms/option-list'
import { IconChevronDown, IconChevronRight, IconFolder, IconFolderOpen } from '@/ui/icons'
import { CodeBlock } from '@/ui/markdown/code-block'
import { MarkdownBody } from '@/ui/markdown/markdown-body'
import { EmptyState } from '@/ui/states'
import { relativeAgeText } from './figures'
import { type AgentWorkspaceNode, buildWorkspaceTree, extensionOf } from './workspace-tree'

const FILE_BADGE_COLOURS: Record<string, Tone> = {
  md: 'blue',
  json: 'amber',
  yaml: 'amber',
  yml: 'amber',
  ts: 'purple',
  tsx: 'purple',
  js: 'purple',
  py: 'red',
}
const CODE_LANGUAGE_BY_EXTENSION = {
  json: 'json',
  yaml: 'yaml',
  yml: 'yaml',
  ts: 'typescript',
  tsx: 'tsx',
  js: 'javascript',
  jsx: 'jsx',
  py: 'python',
  sh: 'bash',
  go: 'go',
  rs: 'rust',
  sql: 'sql',
  css: 'css',
  html: 'html',
}

export function useAgentWorkspace(shown: boolean, agents: readonly SelectOption[]) {
  const [chosenId, setChosenId] = useState('')
  const [chosenPath, select] = useState('')
  const agentId = chosenId || (agents[0]?.value ?? '')
  const list = useResource(shown && agentId ? `agent-workspace:${agentId}` : null, () =>
    api.listAgentWorkspace(agentId),
  )
  const files = list.data
  const path = (files?.find((each) => each.path === chosenPath) ?? files?.[0])?.path
  // One key for all files of an employee, so that the last one stays in sight until the next has been read.
  const file = useResource(
    path ? `agent-file:${agentId}` : null,
    () => api.readAgentWorkspaceFile(agentId, path ?? ''),
    { revision: path },
  )

  function chooseAgent(id: string) {
    setChosenId(id)
    select('')
  }
  function reload() {
    list.reload()
    file.reload()
  }

  return {
    agentId,
    chooseAgent,
    files,
    path,
    select,
    file: file.data,
    loading: list.loading,
    error: list.error ?? file.error,
    reload,
  }
}

type WorkspaceProps = { workspace: ReturnType<typeof useAgentWorkspace> }

export function WorkspaceFiles({ workspace: { agentId, files, path, select } }: WorkspaceProps) {
  const t = useBaseTranslate()
  // What was collapsed belongs to one list: a new one starts with every folder open.
  const [folded, setFolded] = useState({ files, paths: new Set() as ReadonlySet<string> })
  const closed = folded.files === files ? folded.paths : new Set<string>()

  const rows = (nodes: AgentWorkspaceNode[], depth: number): ReactNode =>
    nodes.map(({ name, path: own, children, file }) => {
      const row = { className: 'kv-entry', style: { paddingLeft: 6 + 14 * depth } }
      const open = !closed.has(own)
      const extension = extensionOf(name)
      return children ? (
        <Fragment key={`${own}/`}>
          <button
            type="button"
            {...row}
            aria-expanded={open}
            onClick={() => setFolded({ files, paths: withMember(closed, own, open) })}
          >
            {open ? <IconChevronDown /> : <IconChevronRight />}
            {open ? <IconFolderOpen /> : <IconFolder />}
            <b className="kv-cut">{name}</b>
          </button>
          {open && rows(children, depth + 1)}
        </Fragment>
      ) : (
        <button key={own} type="button" {...row} aria-current={own === path} onClick={() => select(own)}>
          <Badge
            tone={lookUp(FILE_BADGE_COLOURS, extension) ?? 'gray'}
            compact
            className={extension === 'sh' ? 'kv-obs-ink' : undefined}
          >
            {extension.toUpperCase() || 'f'}
          </Badge>
          <span className="kv-cut flex-1">{name}</span>
          <span className="kv-row-meta">{formatWorkspaceFileSize(file?.size ?? 0)}</span>
        </button>
      )
    })

  return (
    <div className="kv-scroll kv-obs-tree">
      {!agentId || files?.length === 0 ? (
        <EmptyState>{t('obs.workspaceEmpty')}</EmptyState>
      ) : (
        rows(buildWorkspaceTree(files ?? []), 0)
      )}
    </div>
  )
}

function WorkspaceFileBody({ path, body }: { path: string; body: string }) {
  const t = useBaseTranslate()
  const extension = extensionOf(path)
  const lang = lookUp(CODE_LANGUAGE_BY_EXTENSION, extension)
  if (!body) return <i className="kv-hint">{t('obs.emptyFile')}</i>
  if (extension === 'md' || extension === 'markdown') return <MarkdownBody body={body} />
  return lang ? <CodeBlock lang={lang} code={body} /> : <pre className="kv-obs-mono whitespace-pre-wrap">{body}</pre>
}

export function WorkspaceFileDetail({ workspace: { agentId, files, file } }: WorkspaceProps) {
  const t = useBaseTranslate()
  const facts = file
    ? [
        formatWorkspaceFileSize(file.size),
        `${file.lineCount} ${t('obs.lines')}`,
        t('obs.metaUpdatedAt', { time: relativeAgeText(t, file.updatedAt) }),
      ]
    : []
  return (
    <>
      <header className="flex items-center justify-between gap-3">
        <div className="min-w-0">
          <h2>{file?.path ?? t('obs.workspaceHeaderFallback')}</h2>
          <p className="kv-obs-mono">{[agentId || t('obs.noAgentId'), ...facts].join(' / ')}</p>
        </div>
        <Badge tone="gray">
          {t('obs.workspaceFiles')} {files?.length ?? 0}
        </Badge>
      </header>
      {file ? <WorkspaceFileBody path={file.path} body={file.body} /> : <EmptyState>{t('obs.pickFile')}</EmptyState>}
    </>
  )
}
