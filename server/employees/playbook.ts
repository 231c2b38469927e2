import type { App } from '../app'
import { chinesePlaybook } from '../seed/playbook-zh'
import { englishPlaybook } from '../seed/playbook-en'

export const playbookOf = ({ db }: App, companyId: string) =>
  db.companies.get(companyId)?.language === 'en' ? englishPlaybook : chinesePlaybook
