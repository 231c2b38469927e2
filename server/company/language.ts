import type { App } from '../app'
import type { Call } from '../http/route'

/** Of two wordings, the one in which the server writes to this company. */
export const inLanguageOf = <Wording>({ db }: App, companyId: string, english: Wording, chinese: Wording) =>
  db.companies.get(companyId)?.language === 'en' ? english : chinese

/** For what only the caller reads. */
export function inReadersLanguage<Wording>(call: Call, english: Wording, chinese: Wording): Wording {
  const language = call.header('accept-language')?.slice(0, 2)
  if (language === 'en') return english
  return language === 'zh' ? chinese : inLanguageOf(call, call.company.id, english, chinese)
}
