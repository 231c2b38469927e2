import { useEffect } from 'react'
import { useBrandText, useTranslate } from '@/core/i18n'
import { useFeatures, useFeaturesFailed, useFeaturesUsable } from '@/core/stores/features'
import { Button } from '@/ui/button'
import { WaitingPage } from '../entry/entry-page'

const loadFeatures = () => void useFeatures.getState().load()

export function ShellLoading() {
  const t = useTranslate()
  const brand = useBrandText()
  const failed = useFeaturesFailed()
  if (!failed) return <WaitingPage text={t('loading.shell')} />
  return (
    <WaitingPage
      text={brand('kovra.shell.offline')}
      action={<Button onClick={loadFeatures}>{brand('kovra.shell.retry')}</Button>}
    />
  )
}

/** The company's features decide what the shells offer, so they come first. */
export function ShellChooser({ mobile }: { mobile: boolean }) {
  const usable = useFeaturesUsable()
  useEffect(loadFeatures, [])
  if (!usable) return <ShellLoading />
  return <main data-phone={mobile} />
}
