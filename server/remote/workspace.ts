// Each employee's folder on its work computer. No path from a request leaves it, by ".." or by a link.
import { existsSync, lstatSync, mkdirSync, readdirSync, realpathSync } from 'node:fs'
import { basename, dirname, isAbsolute, join, sep } from 'node:path'
import type { App } from '../app'
import { Hook } from '../hooks'
import { invalid } from '../http/refusal'
import type { Workplace } from './workplace'

/** Puts example files into a folder that has just been made. */
export const furnishesWorkspace = new Hook<(app: App, folder: string, workplace: Workplace) => void>()

/** Made at first use. It goes with its employee to another computer. */
export function workspaceFolder(app: App, workplace: Workplace): string {
  const folder = join(app.settings.dataDir, 'workspaces', (workplace.employee ?? workplace.computer).id)
  if (!existsSync(folder)) {
    mkdirSync(folder, { recursive: true })
    furnishesWorkspace.run(app, folder, workplace)
  }
  return realpathSync(folder)
}

/** For a migration to count. */
export function workspaceFileSizes(app: App, employee: { id: string }): number[] {
  const folder = join(app.settings.dataDir, 'workspaces', employee.id)
  const entries = existsSync(folder) ? readdirSync(folder, { recursive: true, withFileTypes: true }) : []
  return entries.filter((entry) => entry.isFile()).map(({ parentPath, name }) => lstatSync(join(parentPath, name)).size)
}

const outside = () => invalid('路径不在员工工作区内')

/** "/" separates; the root is the empty text. */
export function cleanPath(relPath: string): string {
  const names = relPath.split('/').filter((name) => name && name !== '.')
  const isOdd = names.includes('..') || relPath.includes('\0') || (sep !== '/' && relPath.includes(sep))
  if (isAbsolute(relPath) || isOdd) throw outside()
  return names.join('/')
}

/** Follows links as far as the path exists. One that leads nowhere would be written through, so it is refused. */
function follow(path: string): string {
  if (existsSync(path)) return realpathSync(path)
  const parent = follow(dirname(path))
  if (existsSync(parent) && lstatSync(parent).isDirectory() && lstatSync(path, { throwIfNoEntry: false }))
    throw outside()
  return join(parent, basename(path))
}

/** Where a path really leads; it need not exist yet. */
export function resolveInside(folder: string, relPath: string): string {
  const real = follow(join(folder, cleanPath(relPath)))
  if (real !== folder && !real.startsWith(folder + sep)) throw outside()
  return real
}
