import { useBaseTranslate, useLocaleCode } from '@/core/i18n'
import { type Resource, useResource } from '@/core/resource'
import { Button } from '@/ui/button'
import { cssVars } from '@/ui/css-vars'
import { StatusLine } from '../shared/widgets'
import { purposeLabel, purposeSwatch } from './purposes'

export const PurposeDot = ({ purpose }: { purpose: string }) => (
  <span className="kv-swatch kv-series-swatch" style={cssVars({ c: purposeSwatch(purpose) })} />
)

export function PurposeName({ purpose }: { purpose: string }) {
  return (
    <span className="kv-purpose">
      <PurposeDot purpose={purpose} />
      {purposeLabel(useBaseTranslate(), purpose)}
    </span>
  )
}

/** A resource that knows when it was read. */
export function useRead<Data extends object>(key: unknown, loader: () => Promise<Data>, revision?: number) {
  return useResource(JSON.stringify(key), async () => ({ ...(await loader()), readAt: new Date() }), { revision })
}

/** What stands above a read: that it is coming, or why it failed and how old the one on screen is. */
export function ReadState({
  of: { data, error, loading },
  onRetry,
}: {
  of: Resource<{ readAt: Date }>
  onRetry(): void
}) {
  const t = useBaseTranslate()
  const locale = useLocaleCode()
  if (!error || loading) return <StatusLine>{!data && t('adminobs.loading')}</StatusLine>
  return (
    <div role="alert" className="kv-note kv-note-alarm kv-error-banner">
      <span>
        {t('adminobs.loadFailed', { error })}{' '}
        {data && (
          <time dateTime={data.readAt.toISOString()}>
            {t('adminobs.showingLastRead', { time: data.readAt.toLocaleString(locale) })}
          </time>
        )}
      </span>
      <Button size="small" onClick={onRetry}>
        {t('common.tryAgain')}
      </Button>
    </div>
  )
}
