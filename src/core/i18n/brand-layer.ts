import type { BaseKey, Locale } from '@/catalogues/keys'
import { loadedTables } from './locale'

const BRAND_EXEMPT_KEYS = new Set<string>(['me.communityTitle', 'me.communityHint'])

const ZH_TERM_REPLACEMENTS = [
  ['智能体', '数字员工'],
  ['计算机', '电脑'],
  ['人类', '真人'],
] as const

/** Where "工作区" means the company. Elsewhere it is a place on a computer, and stays. */
const WORKSPACE_TERM_KEYS = new Set<string>([
  'cal.privateHint',
  'company.createNew',
  'company.noWorkspace',
  'company.switchWorkspace',
  'company.workspaceNamePh',
  'company.workspaceSettings',
  'convo.everyoneAlreadyInGroup',
  'event.privacyHint',
  'invite.intro',
  'magents.empty',
  'mapp.docUnavailableBody',
  'mobileMe.quietSteward',
  'mobileMe.quietWorkspace',
  'mobileMe.workspace',
  'peek.boardUnavailableDetail',
  'peek.documentUnavailableDetail',
  'peek.eventUnavailableDetail',
  'waitlist.confirmedFooter',
  'waitlist.suspendedFooter',
  'workspace.dangerTitle',
  'workspace.deleteBtn',
  'workspace.deleteHelp',
  'workspace.emptyCreate',
  'workspace.emptyHelp',
  'workspace.emptyTitle',
  'workspace.membersHelp',
  'workspace.onlyWorkspace',
  'workspace.removeConfirm',
  'workspace.settingsTitle',
] satisfies BaseKey[])

const CJK_CHAR_PATTERN = /[\u2E80-\u9FFF\uF900-\uFAFF\uFF00-\uFFEF]/

/** Brings the base layer's Chinese to the product's own words. */
export function rewriteZhTerms(key: string, text: string): string {
  // The term sits flush against Chinese characters and keeps its blanks beside anything else.
  const blankBeside = (neighbour = '') => (CJK_CHAR_PATTERN.test(neighbour) ? '' : ' ')
  let result = text.replace(
    /( ?)(?:Roravad|召集)( ?)/g,
    (match, before: string, after: string, at: number) =>
      `${before && blankBeside(text[at - 1])}珂谈${after && blankBeside(text[at + match.length])}`,
  )
  for (const [stored, shown] of ZH_TERM_REPLACEMENTS) result = result.replaceAll(stored, shown)
  return WORKSPACE_TERM_KEYS.has(key) ? result.replaceAll('工作区', '企业') : result
}

export function applyBrandLayer(locale: Locale, key: string, text: string): string {
  if (BRAND_EXEMPT_KEYS.has(key)) return text
  return loadedTables[locale].brand[key] ?? (locale === 'zh-CN' ? rewriteZhTerms(key, text) : text)
}
