import type { App } from '../app'
import { englishPlaybook } from '../seed/playbook-en'
import { chinesePlaybook } from '../seed/playbook-zh'

export const playbookOf = ({ db }: App, companyId: string) =>
  db.companies.get(companyId)?.language === 'en' ? englishPlaybook : chinesePlaybook
