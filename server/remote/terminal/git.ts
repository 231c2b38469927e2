import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { TerminalGitState } from '@/core/api/computers/terminal-wire'
import { environmentFor } from './programs'

export const WORKTREES = '.worktrees'
const MAX_FILES = 200
const MAX_DIFF_CHARACTERS = 12_000

/** Reading the status must not run a command that the repository's own settings name. */
const GIT_OPTIONS = ['-c', 'core.fsmonitor=false', '-c', 'core.quotePath=false', '--no-optional-locks']

export async function git(workspace: string, cwd: string, ...words: string[]): Promise<string> {
  const options = { cwd, env: environmentFor(workspace), timeout: 10_000, maxBuffer: 2 ** 25 }
  return (await promisify(execFile)('git', [...GIT_OPTIONS, ...words], options)).stdout
}

/** A machine without git has no repository either. */
export async function readGitState(workspace: string, cwd: string): Promise<TerminalGitState> {
  const ask = (...words: string[]) => git(workspace, cwd, ...words).catch(() => null)
  const diff = (...more: string[]) => ask('diff', 'HEAD', '--no-ext-diff', '--no-textconv', ...more)
  const status = await ask('status', '--porcelain', '-z', '--no-renames', '-uall', '--', `:(exclude)${WORKTREES}`)
  if (status === null) return { isRepo: false, files: [], diffStat: '', diffPreview: '' }

  const [branch, diffStat, diffPreview] = await Promise.all([
    ask('branch', '--show-current'),
    diff('--shortstat'),
    diff(),
  ])
  const lines = status.split('\0').filter(Boolean).slice(0, MAX_FILES)
  return {
    isRepo: true,
    branch: branch?.trim() || undefined,
    files: lines.map((line) => ({ status: line.slice(0, 2).trim(), path: line.slice(3) })),
    diffStat: diffStat?.trim() ?? '',
    diffPreview: diffPreview?.slice(0, MAX_DIFF_CHARACTERS) ?? '',
  }
}
