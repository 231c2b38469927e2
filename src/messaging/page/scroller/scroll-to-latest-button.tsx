import { useBaseTranslate } from '@/core/i18n'
import { IconButton } from '@/ui/button'
import { IconChevronDown } from '@/ui/icons'

interface ScrollToLatestButtonProps {
  visible: boolean
  onClick(): void
  bottomOffset?: number
}

export function ScrollToLatestButton({ visible, onClick, bottomOffset = 16 }: ScrollToLatestButtonProps) {
  const t = useBaseTranslate()
  if (!visible) return null
  return (
    <IconButton
      className="kv-to-latest"
      style={{ bottom: bottomOffset }}
      label={t('scroll.scrollToLatest')}
      title={t('scroll.latestTitle')}
      // It goes away when pressed, and must not take the focus along. The keyboard has End for this.
      tabIndex={-1}
      onMouseDown={(event) => event.preventDefault()}
      onClick={onClick}
    >
      <IconChevronDown />
    </IconButton>
  )
}
