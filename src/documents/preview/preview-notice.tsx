import { useTranslate } from '@/core/i18n'
import { Spinner } from '@/ui/button'
import { IconDocument } from '@/ui/icons'
import { EmptyState } from '@/ui/states'

export function PreviewNotice({ reason }: { reason: 'loading' | 'failed' | 'tooLarge' | 'sheetEmpty' }) {
  const t = useTranslate()
  return (
    <EmptyState className="m-auto" icon={reason === 'loading' ? <Spinner /> : <IconDocument />}>
      <p role="status">{t(`fp.${reason}`)}</p>
    </EmptyState>
  )
}
