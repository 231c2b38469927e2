// Engines word their failures for developers. These rules put words in their place that tell a person what to do.
import { MANAGED_ENGINE } from './engines'

export const RUN_INTERRUPTED_HINT =
  '数字员工这次运行意外中断，稍后会自动恢复；若多次出现，请在员工电脑上打开珂沃检查运行状态，或联系管理员。'
const RUNTIME_START_FAILED_HINT =
  '员工电脑上的运行环境未能正常启动，请在员工电脑上打开珂沃检查运行状态，然后再唤醒数字员工。'
export const MODEL_SERVICE_HINT = '请联系企业管理员检查模型服务配置或额度，然后再唤醒数字员工。'
export const CONTENT_RISK_HINT =
  '内容安全审核未通过，当前会话已暂停。请企业负责人或管理员打开「管理 → 数字员工」，选中该员工，在详情里点「开新会话」。'

const DAEMON_ASIDE = /[(（]daemon[)）]/gi

const HINTS: [RegExp, string][] = [
  [/`tvh`|~\/\.tvh|Torvane API key/i, MODEL_SERVICE_HINT],
  [/查看珂沃后台服务(?:[(（]?daemon[)）]?)?的日志/i, RUN_INTERRUPTED_HINT],
  [/本地引擎没能启动|程序路径和沙箱配置/, RUNTIME_START_FAILED_HINT],
  [/Content Exists Risk|Torvane 内容审核拒绝/i, CONTENT_RISK_HINT],
]

export function rewriteEngineHint(hint: string, engine?: string | null): string {
  if (engine === MANAGED_ENGINE && hint.includes('/.kovra/')) return MODEL_SERVICE_HINT
  return HINTS.find(([pattern]) => pattern.test(hint))?.[1] ?? hint.replace(DAEMON_ASIDE, '').trim()
}

const SENTENCES: [RegExp, string][] = [
  [/\n错误详情：[\s\S]*/g, ''],
  [/暂时无法完成这次工作：员工电脑上的\s+\S+\s+运行失败。/g, '暂时无法完成这次工作。'],
  [/Torvane 内容审核拒绝了本轮请求（Content Exists Risk）/g, '内容安全审核未通过'],
  [/请在员工电脑上运行一次\s*`tvh`[^。\n]*。/g, MODEL_SERVICE_HINT],
  [/请在员工电脑上查看珂沃后台服务(?:[(（]?daemon[)）]?)?的日志了解详情，然后再唤醒数字员工。/gi, RUN_INTERRUPTED_HINT],
  [
    /员工电脑上的本地引擎没能启动。请检查那台电脑上引擎的程序路径和沙箱配置，然后再唤醒数字员工。/g,
    RUNTIME_START_FAILED_HINT,
  ],
  [DAEMON_ASIDE, ''],
]

export const rewriteEngineFailureText = (text: string) =>
  SENTENCES.reduce((rewritten, [pattern, words]) => rewritten.replace(pattern, words), text).trim() || text.trim()
