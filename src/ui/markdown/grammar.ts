import type { Definition, Nodes, Root } from 'mdast'
import { fromMarkdown } from 'mdast-util-from-markdown'
import { gfmFromMarkdown } from 'mdast-util-gfm'
import { gfm } from 'micromark-extension-gfm'

const FLAVOUR = { extensions: [gfm()], mdastExtensions: [gfmFromMarkdown()] }

/** Turns `[text][name]` and `![text][name]` into ordinary links and pictures. */
function resolveReferences(tree: Root): void {
  const nodes: Nodes[] = [tree]
  const definitions = new Map<string, Definition>()
  for (const node of nodes) {
    if ('children' in node) for (const child of node.children) nodes.push(child)
    if (node.type === 'definition' && !definitions.has(node.identifier)) definitions.set(node.identifier, node)
  }
  for (const node of nodes) {
    if (node.type !== 'linkReference' && node.type !== 'imageReference') continue
    const { url = '', title } = definitions.get(node.identifier) ?? {}
    Object.assign(node, { type: node.type === 'linkReference' ? 'link' : 'image', url, title })
  }
}

export function markdownTree(text: string): Root {
  const tree = fromMarkdown(text, FLAVOUR)
  if (text.includes(']:')) resolveReferences(tree)
  return tree
}
