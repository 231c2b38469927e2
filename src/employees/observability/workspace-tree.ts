import type { WorkspaceEntry } from '@/core/api/employees/observability'

export interface AgentWorkspaceNode {
  name: string
  path: string
  /** Only a folder has them. */
  children?: AgentWorkspaceNode[]
  file?: WorkspaceEntry
}

const sorted = (nodes: AgentWorkspaceNode[]): AgentWorkspaceNode[] =>
  nodes
    .map((node) => ({ ...node, children: node.children && sorted(node.children) }))
    .sort((a, b) => Number(!a.children) - Number(!b.children) || a.name.localeCompare(b.name))

export function buildWorkspaceTree(files: readonly WorkspaceEntry[]): AgentWorkspaceNode[] {
  const root: AgentWorkspaceNode[] = []
  for (const file of files) {
    const names = file.path.split('/')
    let siblings = root
    names.forEach((name, index) => {
      const isFile = index === names.length - 1
      const known = siblings.find((node) => node.name === name && !node.children === isFile)
      const node: AgentWorkspaceNode = known ?? {
        name,
        path: names.slice(0, index + 1).join('/'),
        ...(isFile ? { file } : { children: [] }),
      }
      if (!known) siblings.push(node)
      siblings = node.children ?? []
    })
  }
  return sorted(root)
}

export const extensionOf = (path: string) => /\.([^./]+)$/.exec(path)?.[1]?.toLowerCase() ?? ''
