import type { App } from '../app'

/** Of two wordings, the one in which the server writes to this company. */
export const inLanguageOf = <Wording>({ db }: App, companyId: string, english: Wording, chinese: Wording) =>
  db.companies.get(companyId)?.language === 'en' ? english : chinese
