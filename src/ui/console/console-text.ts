import { type Translate, translateIn, useTranslate } from '@/core/i18n'

/** The operators' console is Chinese, whatever language its operator reads the app in. */
export const consoleText = translateIn.bind(null, 'zh-CN') as Translate

/** For what the company's console shows too, in its reader's own language. */
export function useConsoleText(inOperatorsConsole = false): Translate {
  const t = useTranslate()
  return inOperatorsConsole ? consoleText : t
}
