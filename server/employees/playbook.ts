import type { App } from '../app'
import { inLanguageOf } from '../company/language'
import { englishPlaybook } from './playbook-en'
import { chinesePlaybook } from './playbook-zh'

export const playbookOf = (app: App, companyId: string) =>
  inLanguageOf(app, companyId, englishPlaybook, chinesePlaybook)
