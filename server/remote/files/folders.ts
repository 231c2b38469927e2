// What the computer does in an employee's workspace, for a request of either road.
import { createHash } from 'node:crypto'
import * as fs from 'node:fs'
import { basename, dirname, join, posix } from 'node:path'
import type { WorkspaceEntry, WorkspaceListing } from '@/core/api/computers/files'
import { sumOf } from '@/core/rules/lists'
import type { App } from '../../app'
import { conflict, invalid, Refusal } from '../../http/refusal'
import { newId } from '../../ids'
import { runtimeOf } from '../records'
import type { Workplace } from '../workplace'
import { cleanPath, resolveInside, workspaceFolder } from '../workspace'

/** Opening the file for each small chunk would hold the channel up. */
const WRITE_BYTES = 2 ** 21

const missing = () => new Refusal(404, '文件或目录不存在')

const FAILURES: Record<string, () => Refusal> = {
  ENOENT: missing,
  ENOTDIR: missing,
  EEXIST: () => conflict('已有同名的文件或目录'),
  ENAMETOOLONG: () => invalid('名称太长'),
  ENOSPC: () => conflict('员工电脑磁盘空间不足'),
  EACCES: () => conflict('员工电脑不允许访问此路径'),
}

/** The system's own messages name paths of this machine. */
function onDisk<Result>(action: () => Result): Result {
  try {
    return action()
  } catch (error) {
    throw FAILURES[(error as NodeJS.ErrnoException).code ?? '']?.() ?? error
  }
}

/** For a failure that no request's answer carries. */
export function failureText(app: App, error: unknown): string {
  if (error instanceof Refusal) return error.message
  app.reportFault(error)
  return '员工电脑处理文件时出错'
}

const sizeOf = (path: string) => fs.lstatSync(path, { throwIfNoEntry: false })?.size ?? 0

/** The employee works on meanwhile: a folder that has just gone, or that is closed to us, counts as empty. */
function usedBytes(folder: string): number {
  try {
    return sumOf(fs.readdirSync(folder, { withFileTypes: true }), (entry) => {
      const path = join(folder, entry.name)
      return entry.isDirectory() ? usedBytes(path) : sizeOf(path)
    })
  } catch {
    return 0
  }
}

export class Folders {
  private readonly root: string
  private readonly quotaBytes: number

  constructor(
    private readonly app: App,
    workplace: Workplace,
  ) {
    this.root = workspaceFolder(app, workplace)
    this.quotaBytes = runtimeOf(app, workplace.computer.id).quotaBytes
  }

  list(asked: string): WorkspaceListing {
    const subpath = cleanPath(asked)
    return onDisk(() => {
      const entries = fs.readdirSync(resolveInside(this.root, subpath)).map((name) => this.entry(subpath, name))
      entries.sort((a, b) => a.kind.localeCompare(b.kind) || a.name.localeCompare(b.name, 'en', { numeric: true }))
      const { bavail, bsize } = fs.statfsSync(this.root)
      const usage = { quotaUsedBytes: usedBytes(this.root), quotaLimitBytes: this.quotaBytes }
      return { subpath, entries, ...usage, diskFreeBytes: bavail * bsize }
    })
  }

  mkdir(subpath: string): string {
    if (!onDisk(() => fs.mkdirSync(resolveInside(this.root, subpath), { recursive: true }))) throw FAILURES.EEXIST?.()
    return cleanPath(subpath)
  }

  /** Of a link, only the link. */
  remove(subpath: string): string {
    const relPath = cleanPath(subpath)
    if (!relPath) throw invalid('不能删除工作区根目录')
    onDisk(() => fs.rmSync(join(resolveInside(this.root, dirname(relPath)), basename(relPath)), { recursive: true }))
    return relPath
  }

  /** Reading anything but a plain file could block for ever. */
  file(relPath: string): { path: string; sizeBytes: number } {
    const path = onDisk(() => resolveInside(this.root, relPath))
    const facts = onDisk(() => fs.statSync(path))
    if (!facts.isFile()) throw invalid('只能下载文件')
    return { path, sizeBytes: facts.size }
  }

  /** Nothing is ever overwritten: a name that is taken gets a number. */
  freePath(relPath: string): string {
    const { dir, name, ext } = posix.parse(cleanPath(relPath))
    return onDisk(() => {
      const folder = resolveInside(this.root, dir)
      for (let number = 1; ; number++) {
        const free = number === 1 ? name + ext : `${name} (${number})${ext}`
        if (!fs.lstatSync(join(folder, free), { throwIfNoEntry: false })) return posix.join(dir, free)
      }
    })
  }

  requireRoom(sizeBytes: number): void {
    if (usedBytes(this.root) + sizeBytes > this.quotaBytes) throw conflict('员工工作区配额不足')
  }

  /** A file that arrives. It stands in the workspace only once it is whole and has the checksum that was announced. */
  receive(relPath: string, sizeBytes: number) {
    if (basename(relPath).startsWith('fail-')) throw conflict('员工电脑拒绝接收此文件')
    this.requireRoom(sizeBytes)
    const temporary = join(arrivalsFolder(this.app), newId(''))
    fs.mkdirSync(dirname(temporary), { recursive: true })
    fs.writeFileSync(temporary, '')
    const hash = createHash('sha256')
    const unwritten: Uint8Array[] = []
    let [receivedBytes, writtenBytes] = [0, 0]
    return {
      write(offset: number, bytes: Uint8Array): void {
        if (offset !== receivedBytes || offset + bytes.length > sizeBytes) throw invalid('收到的文件内容不连续')
        unwritten.push(bytes)
        hash.update(bytes)
        receivedBytes += bytes.length
        if (receivedBytes < Math.min(sizeBytes, writtenBytes + WRITE_BYTES)) return
        onDisk(() => fs.appendFileSync(temporary, Buffer.concat(unwritten.splice(0))))
        writtenBytes = receivedBytes
      },
      /** Returns where it stands. */
      commit: (sha256: string): string => {
        if (receivedBytes !== sizeBytes || hash.digest('hex') !== sha256)
          throw invalid('文件校验失败（SHA-256 不一致）')
        const free = this.freePath(relPath)
        onDisk(() => {
          const path = resolveInside(this.root, free)
          fs.mkdirSync(dirname(path), { recursive: true })
          fs.renameSync(temporary, path)
        })
        return free
      },
      discard: () => fs.rmSync(temporary, { force: true }),
    }
  }

  private entry(subpath: string, name: string): WorkspaceEntry {
    const relPath = posix.join(subpath, name)
    try {
      const facts = fs.statSync(resolveInside(this.root, relPath))
      return { name, relPath, kind: facts.isDirectory() ? 'dir' : 'file', sizeBytes: facts.isFile() ? facts.size : 0 }
    } catch {
      // A link that leads outside or nowhere: it can be deleted, and says nothing of its target.
      return { name, relPath, kind: 'file', sizeBytes: 0 }
    }
  }
}

export type Arrival = ReturnType<Folders['receive']>

export const arrivalsFolder = ({ settings }: App) => join(settings.dataDir, 'arriving')
