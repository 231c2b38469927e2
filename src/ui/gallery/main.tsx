// The widget gallery: `npx vite`, then /gallery.html. It is no part of the build.
import '../styles/index.css'
import './gallery.css'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { getLocale, loadCatalogue } from '@/core/i18n'
import { StatusToast } from '../layers/status-toast'
import { Gallery } from './gallery'

await loadCatalogue(getLocale())
const root = document.getElementById('root')
if (root) {
  createRoot(root).render(
    <StrictMode>
      <Gallery />
      <StatusToast />
    </StrictMode>,
  )
}
