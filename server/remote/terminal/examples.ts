import { spawnSync } from 'node:child_process'
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { App } from '../../app'
import { found } from '../../http/refusal'
import { companies, computers, employees } from '../../seed/handles'
import type { Examples } from '../../seed/layers'
import { DAY, HOUR, MINUTE } from '../../time'
import { setRuntime } from '../records'
import { findWorkplace, type Workplace } from '../workplace'
import { hasMovedOut } from '../workspace'
import { WORKTREES } from './git'
import { environmentFor } from './programs'
import type { TerminalRecord, Turn } from './records'
import { PROMPT, paint, question } from './scripted-tools'
import { Terminals } from './terminals'
import { chinese } from './tool-texts'

const REPOSITORY = 'shop-site'
const WORKTREE = { workdir: `${WORKTREES}/remote-postage`, branch: 'remote-postage' }

/** The writer's workspace holds a repository with work in progress. Without git it is a plain folder. */
export function furnishRepository(_: App, workspace: string, { employee }: Workplace): void {
  if (employee?.id !== employees.writer.id || hasMovedOut(employee)) return
  const cwd = join(workspace, REPOSITORY)
  const git = (...words: string[]) => spawnSync('git', words, { cwd, env: environmentFor(workspace) })
  const write = (name: string, text: string) => writeFileSync(join(cwd, name), text)
  const page = (postage: string) => `# 松烟急须\n\n售价：398\n运费：${postage}\n容量：260 ml\n`

  mkdirSync(cwd)
  write('03-松烟急须.md', page('全国包邮'))
  write('旧运费表.md', '全国包邮。\n')
  git('init', '-b', 'main')
  git('config', 'core.quotePath', 'false')
  git('add', '.')
  git('-c', 'user.name=yan', '-c', 'user.email=yan@songjian.example', 'commit', '-m', '商品页初稿')
  git('worktree', 'add', '-b', WORKTREE.branch, join(workspace, WORKTREE.workdir))
  write('03-松烟急须.md', page('满 199 元包邮\n小字：偏远地区运费另算，下单时显示'))
  write('包邮说明.md', '满 199 元包邮，偏远地区另算。\n')
  rmSync(join(cwd, '旧运费表.md'))
}

function terminalsOf(app: App, companyId: string, employeeId: string) {
  const computerId = app.db.employees.get(employeeId)?.config.computerId ?? ''
  return new Terminals(app, found(findWorkplace(app, companyId, computerId, employeeId), employeeId))
}

const ago = (milliseconds: number) => Date.now() - milliseconds
const asked = (text: string) => `${PROMPT}${text}\r\n\r\n`
const did = (text: string, detail: string) => `${paint('green', '●')} ${text}\r\n  ${paint('dim', `└ ${detail}`)}\r\n`
const talk = (question: string, answer: string): Turn[] => [
  { from: 'User', text: question },
  { from: 'Assistant', text: answer },
]
const finished = (since: number, took: number): Partial<TerminalRecord> => ({
  status: 'completed',
  createdAt: ago(since + took),
  finishedAt: ago(since),
})

/** Not in the base: its card opens by itself over every chat of that employee. */
export function addWaitingSession(app: App): void {
  terminalsOf(app, companies.songjian, employees.care.id).add('xe-claude-9', {
    title: '核对退换货记录',
    activityState: 'waiting_approval',
    createdAt: ago(18 * MINUTE),
    log: asked('这周的退换货，有没有漏登记的？') + did('读 售后记录', '14 条，2 条没有快递单号') + question(chinese),
  })
}

export const examples: Examples = {
  history: addWaitingSession,
  base(app) {
    const companyId = companies.songjian
    const writer = terminalsOf(app, companyId, employees.writer.id)
    writer.add('main', { workdir: REPOSITORY, createdAt: ago(3 * HOUR) })
    writer.add('xe-codex-7', {
      title: '压缩新品主图',
      activityState: 'working',
      createdAt: ago(6 * MINUTE),
      log: asked('新品主图压到 100 KB 以内，釉色别偏。') + did('压缩 goods/主图', '31 / 48 张，省下 86 MB'),
    })
    writer.add('hu-claude-a1', {
      title: '查西藏、新疆的运费',
      createdAt: ago(65 * MINUTE),
      log: asked('西藏和新疆的运费怎么算？') + did('读 运费表', '首重 18 元，续重每公斤 12 元') + PROMPT,
      ...WORKTREE,
    })
    writer.add('xe-claude-5', {
      title: '导出春茶器尺寸表',
      ...finished(2 * HOUR, 4 * MINUTE),
      log: asked('把 12 件春茶器的尺寸导成一张表。') + did('写 exports/春茶器尺寸表.xlsx', '12 行') + PROMPT,
      turns: talk('把 12 件春茶器的尺寸导成一张表。', '已导出到 exports/春茶器尺寸表.xlsx，口径、容量和克重都在里面。'),
    })
    writer.add('hu-shell-b2', {
      title: '登录店铺后台',
      ...finished(DAY + HOUR, MINUTE),
      status: 'failed',
      exitCode: 1,
      log: `$ shop login\r\n${paint('red', '验证码已过期')}\r\n`,
    })
    writer.add('xe-codex-3', {
      title: '核对商品标题',
      ...finished(3 * DAY, 9 * MINUTE),
      turns: talk('标题有没有超过 30 个字的？', '没有，最长的 26 个字。'),
    })
    writer.add('hu-shell-c3', { title: '试一下终端', ...finished(40 * DAY, MINUTE), archived: true })

    const local = { companyId, holderId: writer.holderId, workdir: `/workspace/${REPOSITORY}` }
    app.db.localToolSessions.put({
      ...local,
      id: 'local-copy',
      sessionId: 'copy',
      tool: 'claude',
      title: '润色详情页文案',
      updatedAt: ago(5 * HOUR),
      isActive: false,
      canResumeInTerminal: true,
    })
    app.db.localToolSessions.put({
      ...local,
      id: 'local-layout',
      sessionId: 'layout',
      tool: 'codex',
      title: '调整首页排版',
      updatedAt: ago(20 * MINUTE),
      isActive: true,
      canResumeInTerminal: false,
      openTarget: 'desktop',
    })

    setRuntime(app, computers.kiln, { terminal: false })
  },
}
