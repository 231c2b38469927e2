import { loadCatalogue } from './core/i18n'

await Promise.all([loadCatalogue('en'), loadCatalogue('zh-CN')])
