// What a person chooses once for this device.
import { useChatLayout } from '@/core/chat/preferences'
import { errorMessage } from '@/core/errors'
import { type Locale, LocaleOptions, translate, useBaseTranslate, useLocale } from '@/core/i18n'
import { APPEARANCES, useAppearance } from '@/core/stores/appearance'
import { useStatusToast } from '@/core/stores/status-toast'
import { Select } from '@/ui/forms/select'

interface SelectorProps {
  className?: string
}

export function AppearanceSelect({ className }: SelectorProps) {
  const t = useBaseTranslate()
  const { appearance, setAppearance } = useAppearance()
  const options = APPEARANCES.map((value) => ({ value, label: t(`common.appearance.${value}`) }))
  return (
    <Select
      ariaLabel={t('common.appearance')}
      className={className}
      value={appearance}
      options={options}
      onValueChange={setAppearance}
    />
  )
}

export function ChatLayoutSelect({ className }: SelectorProps) {
  const t = useBaseTranslate()
  const { layout, setLayout } = useChatLayout()
  const options = (['thread', 'bubble'] as const).map((value) => ({ value, label: t(`common.chatLayout.${value}`) }))
  return (
    <Select
      ariaLabel={t('common.chatLayout')}
      className={className}
      value={layout}
      options={options}
      onValueChange={setLayout}
    />
  )
}

export function LanguageSelect({ className }: SelectorProps) {
  const t = useBaseTranslate()
  const { locale, setLocale } = useLocale()
  const options = LocaleOptions.map(({ code, label, english }) => ({
    value: code,
    label,
    hint: english === label ? undefined : english,
  }))
  // The other language's texts are fetched first, which can fail.
  const choose = (next: Locale) =>
    setLocale(next).catch((error) =>
      useStatusToast.getState().show(translate('common.loadFailed', { error: errorMessage(error) })),
    )
  return (
    <Select
      ariaLabel={t('common.language')}
      className={className}
      value={locale}
      options={options}
      onValueChange={choose}
    />
  )
}
