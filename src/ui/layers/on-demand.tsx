import { type ComponentType, useEffect, useState } from 'react'
import { errorMessage } from '@/core/errors'
import { translate } from '@/core/i18n'
import { useStatusToast } from '@/core/stores/status-toast'
import { useLatest } from '../use-latest'

/**
 * A layer's content whose code loads on the first opening. Unlike `lazy`, it shows without the pause that
 * follows a fallback, and code that can't be fetched closes the layer instead of taking the page down.
 */
export function onDemand<Props extends { onClose: () => void }>(load: () => Promise<ComponentType<Props>>) {
  let loaded: ComponentType<Props> | undefined
  const fetchCode = async () => (loaded ??= await load())

  function OnDemand(props: Props) {
    const [Content, setContent] = useState(() => loaded)
    const close = useLatest(props.onClose)
    useEffect(() => {
      fetchCode().then(
        (content) => setContent(() => content),
        (error) => {
          useStatusToast.getState().show(translate('common.loadFailed', { error: errorMessage(error) }))
          close.current()
        },
      )
    }, [close])
    return Content ? <Content {...props} /> : null
  }

  // A failure is told when the layer is really opened.
  OnDemand.preload = () => void fetchCode().catch(() => {})
  return OnDemand
}
