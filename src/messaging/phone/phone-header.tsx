import type { ReactNode } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { IconButton } from '@/ui/button'
import { IconChevronLeft } from '@/ui/icons'
import './phone-header.css'

/** The top of a screen that slides in over another. */
export function PhoneHeader({ onBack, children }: { onBack(): void; children?: ReactNode }) {
  const t = useBaseTranslate()
  return (
    <header className="kv-phone-head kv-phone-head-back">
      <IconButton data-way-out label={t('mpinfo.back')} onClick={onBack}>
        <IconChevronLeft />
      </IconButton>
      {children}
    </header>
  )
}

export const MobileProfileHeader = ({ title, onBack }: { title: string; onBack(): void }) => (
  <PhoneHeader onBack={onBack}>
    <h1 className="kv-cut">{title}</h1>
  </PhoneHeader>
)
