import './ui/styles/index.css'
import { getLocale, loadCatalogue } from './core/i18n'

await loadCatalogue(getLocale())
