import type { ReactNode } from 'react'
import { useLocaleCode } from '@/core/i18n'

/** One widget, or one family of them, in each of its states. */
export function Specimen({ name, columns, children }: { name: string; columns?: boolean; children: ReactNode }) {
  return (
    <div className="gallery-specimen">
      <h3>{name}</h3>
      <div data-columns={columns}>{children}</div>
    </div>
  )
}

/** Sample content in the gallery's language. It stays out of the catalogues, which ship. */
export function useSample() {
  const locale = useLocaleCode()
  return (english: string, chinese: string) => (locale === 'en' ? english : chinese)
}
