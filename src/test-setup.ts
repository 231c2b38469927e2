import { cleanup } from '@testing-library/react'
import { afterEach } from 'vitest'
import { loadCatalogue } from './core/i18n'

await Promise.all([loadCatalogue('en'), loadCatalogue('zh-CN')])

afterEach(cleanup)
