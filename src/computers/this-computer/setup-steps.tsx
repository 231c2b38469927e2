import { useTranslate } from '@/core/i18n'
import { IconCheck } from '@/ui/icons'

const STEPS = [1, 2, 3] as const

export function ComputerSetupSteps({ current }: { current: (typeof STEPS)[number] }) {
  const t = useTranslate()
  return (
    <ol aria-label={t('computer.title')} className="kv-setup-steps">
      {STEPS.map((step) => (
        <li key={step} aria-current={step === current ? 'step' : undefined}>
          <span className={step < current ? 'kv-tone-green' : 'kv-tone-gray'}>
            {step < current ? <IconCheck /> : step}
          </span>
          {t(`computer.step${step}`)}
        </li>
      ))}
    </ol>
  )
}
