// Each employee's folder on its work computer. No path from a request leaves it, by ".." or by a link.
import { cpSync, existsSync, lstatSync, mkdirSync, readdirSync, realpathSync, rmSync } from 'node:fs'
import { basename, dirname, isAbsolute, join, sep } from 'node:path'
import type { App } from '../app'
import type { EmployeeRecord } from '../employees/records'
import { Hook } from '../hooks'
import { invalid } from '../http/refusal'
import { findWorkplace, type Workplace } from './workplace'

/** Puts example files into a folder that has just been made. */
export const furnishesWorkspace = new Hook<(app: App, folder: string, workplace: Workplace) => void>()

const folderOf = (app: App, { id, homeId = id }: { id: string; homeId?: string }) =>
  join(app.settings.dataDir, 'workspaces', homeId)

/** The example files are those of its first home. */
export const hasMovedOut = (employee?: EmployeeRecord) => Boolean(employee?.homeId && employee.homeId !== employee.id)

/** Made at first use. It goes with its employee to another computer only by a migration. */
export function workspaceFolder(app: App, workplace: Workplace): string {
  const folder = folderOf(app, workplace.employee ?? workplace.computer)
  if (!existsSync(folder)) {
    mkdirSync(folder, { recursive: true })
    furnishesWorkspace.run(app, folder, workplace)
  }
  return realpathSync(folder)
}

/** Links stay links, and what is no file (a shell's socket) is left out. */
export function copyWorkspace(app: App, employee: EmployeeRecord, homeId: string): boolean {
  const [from, to] = [folderOf(app, employee), folderOf(app, { ...employee, homeId })]
  const filter = (path: string) => {
    const entry = lstatSync(path)
    return entry.isFile() || entry.isDirectory() || entry.isSymbolicLink()
  }
  try {
    if (existsSync(from))
      cpSync(from, to, { recursive: true, verbatimSymlinks: true, preserveTimestamps: true, filter })
    return true
  } catch (error) {
    app.reportFault(error)
    rmSync(to, { recursive: true, force: true })
    return false
  }
}

/** For a migration to count. */
export function workspaceFileSizes(app: App, employee: EmployeeRecord): number[] {
  const workplace = findWorkplace(app, employee.companyId, employee.config.computerId ?? '', employee.id)
  // A folder that nobody has opened yet gets its example files now.
  if (workplace) workspaceFolder(app, workplace)
  const folder = folderOf(app, employee)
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
