import type { App } from '../../app'
import { inLanguageOf } from '../../company/language'

export const chinese = {
  anyKey: '按任意键重新打开终端',
  question: '想运行 ls，看看这里有哪些文件。允许吗？',
  refused: '好，不运行。',
  stopped: '已停止。',
  listing: (names: string[]) => `这里有 ${names.length} 项：${names.slice(0, 8).join('、')}`,
  empty: '这里没有文件。',
  thinking: '正在想…',
  about: '（示例程序，背后没有模型；Ctrl+D 退出）',
  signIn: (tool: string) => `登录 ${tool}（示例程序）。按回车完成登录：`,
  signedIn: '已登录。',
  missing: (tool: string) => `这台电脑没有安装 ${tool}。`,
  end: '按回车结束：',
}

export type ToolTexts = typeof chinese

const english: ToolTexts = {
  anyKey: 'Press any key to open the terminal again',
  question: 'May I run ls, to see which files are here? ',
  refused: 'All right, I won’t run it.',
  stopped: 'Stopped.',
  listing: (names) => `${names.length} items here: ${names.slice(0, 8).join(', ')}`,
  empty: 'There are no files here.',
  thinking: 'Thinking…',
  about: '(a sample program without a model behind it; Ctrl+D quits)',
  signIn: (tool) => `Sign in to ${tool} (a sample program). Press Enter to finish: `,
  signedIn: 'Signed in.',
  missing: (tool) => `${tool} is not installed on this computer. `,
  end: 'Press Enter to end: ',
}

export const toolTextsOf = (app: App, companyId: string) => inLanguageOf(app, companyId, english, chinese)
