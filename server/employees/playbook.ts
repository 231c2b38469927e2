import type { App } from '../app'
import { englishPlaybook } from './playbook-en'
import { chinesePlaybook } from './playbook-zh'

export const playbookOf = ({ db }: App, companyId: string) =>
  db.companies.get(companyId)?.language === 'en' ? englishPlaybook : chinesePlaybook
