// The bundler puts a module into one chunk, with every export that anybody uses: the first load would bring all icons
// and all rules of every lazy page. So each module of the first load is handed to it as one module a declaration.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type ESTree, normalizePath, type Plugin, parseSync, type Rolldown } from 'vite'

const PART = /(\.tsx?)\.part\d+\.js$/
const partOf = (file: string | undefined, index: number) => `${file}.part${index}.js`
export const isPart = (id: string) => PART.test(id)
export const partOwner = (id: string) =>
  id
    .replace(PART, '')
    .replace(/.*\/src\//, '')
    .replaceAll('/', '-')

type Node = ESTree.Node

/** The node and all under it, except under those that `isLeaf` names. */
function* walk(node: Node, isLeaf?: (node: Node) => boolean): Generator<Node> {
  yield node
  if (isLeaf?.(node)) return
  for (const [field, value] of Object.entries(node)) {
    const isLabel = (field === 'property' || field === 'key') && 'computed' in node && !node.computed
    if (isLabel) continue
    for (const child of [value].flat()) if (child?.type) yield* walk(child, isLeaf)
  }
}

const namesIn = (node: Node) => [...walk(node)].flatMap((each) => (each.type === 'Identifier' ? each.name : []))

function reachable<Item>(starts: Iterable<Item>, next: (item: Item) => Iterable<Item>): Set<Item> {
  const found = new Set(starts)
  for (const item of found) for (const each of next(item)) found.add(each)
  return found
}

/** A declaration that runs no code, so that it doesn't matter when it is evaluated, or whether. */
function isInert(node: Node, pureCalls: Set<string>): boolean {
  if (node.type === 'FunctionDeclaration') return true
  if (node.type !== 'VariableDeclaration') return false
  return [...walk(node, ({ type }) => type.includes('Function'))].every((each) =>
    each.type === 'CallExpression' || each.type === 'NewExpression'
      ? each.callee.type === 'Identifier' && pureCalls.has(each.callee.name)
      : !/^(Await|Assignment|Update|TaggedTemplate|Import|Class)Expression$/.test(each.type),
  )
}

function declaredBy(node: Node): string[] {
  if (node.type === 'VariableDeclaration') return node.declarations.flatMap(({ id }) => boundBy(id))
  return (node.type === 'FunctionDeclaration' || node.type === 'ClassDeclaration') && node.id ? [node.id.name] : []
}

function boundBy(pattern: Node | null): string[] {
  if (pattern?.type === 'ObjectPattern') return pattern.properties.flatMap(boundBy)
  if (pattern?.type === 'ArrayPattern') return pattern.elements.flatMap(boundBy)
  if (pattern?.type === 'Property') return boundBy(pattern.value)
  if (pattern?.type === 'AssignmentPattern') return boundBy(pattern.left)
  if (pattern?.type === 'RestElement') return boundBy(pattern.argument)
  return pattern?.type === 'Identifier' ? [pattern.name] : []
}

/**
 * A module's JavaScript as parts, and a facade that exports what it did. Statements that run code stay in the first
 * part, in their order and with all that they name. Nothing when the module is better left whole.
 */
export function splitModule(code: string, partId: (index: number) => string) {
  const { body } = parseSync('module.js', code).program
  const exportsByName = (node: Node) =>
    node.type === 'ExportDefaultDeclaration' ||
    (node.type === 'ExportNamedDeclaration' && !node.source && node.specifiers.length > 0)
  if (body.some(exportsByName)) return null
  const textOf = ({ start, end }: Node) => code.slice(start, end)
  const imports = body.filter((node) => node.type === 'ImportDeclaration')
  const isPassedOn = (node: Node) => node.type.startsWith('Export') && 'source' in node && node.source !== null
  const statements = body.flatMap((node) => {
    const own = node.type === 'ExportNamedDeclaration' ? node.declaration : node
    if (!own || node.type === 'ImportDeclaration' || isPassedOn(node)) return []
    return [{ node: own, declares: declaredBy(own), names: new Set(namesIn(own)), isExported: own !== node }]
  })
  type Statement = (typeof statements)[number]

  const mentions = (user: Statement, used: Statement) => used.declares.some((name) => user.names.has(name))
  const isVariable = ({ node }: Statement) => node.type === 'VariableDeclaration' && node.kind !== 'const'
  // An imported variable can't be assigned, so a variable holds on to its users.
  const needs = (statement: Statement) =>
    statements.filter((other) => mentions(statement, other) || (isVariable(statement) && mentions(other, statement)))

  const marked = [...code.matchAll(/@__NO_SIDE_EFFECTS__ \*\/\s*function (\w+)/g)].map((match) => match[1] ?? '')
  const pureCalls = new Set(['Set', 'Map', 'WeakSet', 'WeakMap', ...marked])
  const running = reachable(
    statements.filter(({ node }) => !isInert(node, pureCalls)),
    needs,
  )
  // Statements that need each other share a part, so that parts never import each other in a ring.
  const reach = new Map(statements.map((statement) => [statement, reachable([statement], needs)]))
  const parts = [statements.filter((each) => running.has(each))]
  for (const statement of statements) {
    if (parts.some((part) => part.includes(statement))) continue
    parts.push(statements.filter((other) => reach.get(statement)?.has(other) && reach.get(other)?.has(statement)))
  }

  const declaredIn = (part: Statement[]) => part.flatMap(({ declares }) => declares)
  const from = (index: number) => `from ${JSON.stringify(partId(index))}`
  function partCode(part: Statement[], index: number) {
    const isNamed = (name: string) => part.some(({ names }) => names.has(name))
    return [
      ...imports.filter(({ specifiers }) => !index || specifiers.some(({ local }) => isNamed(local.name))).map(textOf),
      ...parts.flatMap((other, at) =>
        other !== part && declaredIn(other).some(isNamed) ? `import { ${declaredIn(other)} } ${from(at)}` : [],
      ),
      ...part.map(({ node }) => textOf(node)),
      `export { ${declaredIn(part)} }`,
    ].join(';\n')
  }
  const facade = [
    `import {} ${from(0)}`,
    ...body.filter(isPassedOn).map(textOf),
    ...parts.map((part, at) => `export { ${declaredIn(part.filter((each) => each.isExported))} } ${from(at)}`),
  ]
  return { facade: facade.join(';\n'), parts: parts.map(partCode) }
}

const IMPORT = /^(?:import|export) (?!type )(?:[^'"=;]*from )?['"](.+)['"];?$/gm

/** The modules that these files come to import. Of a split module, only the parts that they name count. */
export function neededBy(build: Rolldown.PluginContext, roots: RegExp): Set<string> {
  const importsOf = (id: string) => build.getModuleInfo(id)?.importedIds ?? []
  const isFacade = (id: string) => importsOf(id).includes(partOf(id, 0))
  const starts = [...build.getModuleIds()].filter((id) => roots.test(id))
  return reachable(starts, (importer) => {
    const words = new Set(build.getModuleInfo(importer)?.code?.match(/[\w$]+/g))
    const isNamed = (part: string) => build.getModuleInfo(part)?.exports.some((name) => words.has(name))
    const named = (id: string): string[] =>
      isFacade(id) ? importsOf(id).flatMap((each) => (isPart(each) && !isNamed(each) ? [] : named(each))) : [id]
    return importsOf(importer).flatMap(named)
  })
}

/** The source files under `src`, and which of them an import in one of them means. */
function readSources(src: string) {
  const names = readdirSync(src, { recursive: true, encoding: 'utf8' }).filter((name) => /\.tsx?$/.test(name))
  const files = new Set(names.map((name) => normalizePath(join(src, name))))
  function resolve(importer: string, to: string) {
    const stem = normalizePath(to.startsWith('@/') ? join(src, to.slice(2)) : join(importer, '..', to))
    return ['.ts', '.tsx', '/index.ts'].map((end) => stem + end).find((file) => files.has(file))
  }
  return { files, resolve }
}

export function splitExports(roots: RegExp[]): Plugin {
  const parts = new Map<string, string>()
  let sources: ReturnType<typeof readSources>
  let toSplit: Set<string | undefined>

  return {
    name: 'split-exports',
    apply: 'build',
    enforce: 'post',
    configResolved({ root }) {
      sources = readSources(join(root, 'src'))
      const rootFiles = [...sources.files].filter((file) => roots.some((root) => root.test(file)))
      toSplit = reachable(rootFiles, (file) =>
        [...readFileSync(file, 'utf8').matchAll(IMPORT)].flatMap(([, to = '']) => sources.resolve(file, to) ?? []),
      )
      for (const file of rootFiles) toSplit.delete(file)
    },
    resolveId: { order: 'pre', filter: { id: PART }, handler: (id) => id },
    load: {
      filter: { id: PART },
      async handler(id) {
        const file = id.replace(PART, '$1')
        await this.load({ id: file })
        const code = parts.get(id) ?? `import ${JSON.stringify(file)}`
        return { code, moduleSideEffects: id === partOf(file, 0) ? null : false }
      },
    },
    transform(source, id) {
      if (!sources.files.has(id)) return null
      // A facade that has effects brings all its parts. So it has none, and who imports it asks for the first part too.
      const code = source.replace(IMPORT, (line, to: string) => {
        const file = sources.resolve(id, to)
        return toSplit.has(file) ? `import ${JSON.stringify(partOf(file, 0))}; ${line}` : line
      })
      const split = toSplit.has(id) && splitModule(code, (index) => partOf(id, index))
      if (!split) return { code, map: null }
      for (const [index, part] of split.parts.entries()) parts.set(partOf(id, index), part)
      return { code: split.facade, map: null, moduleSideEffects: false }
    },
  }
}
