import { afterEach } from 'vitest'
import { loadCatalogue } from './core/i18n'

await Promise.all([loadCatalogue('en'), loadCatalogue('zh-CN')])

if (typeof document !== 'undefined') {
  const { cleanup, configure } = await import('@testing-library/react')
  // On a busy machine a lazy import alone can outlast the default of one second.
  configure({ asyncUtilTimeout: 10_000 })
  afterEach(cleanup)
}
