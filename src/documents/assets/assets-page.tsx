import './assets.css'
import { useEffect, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { AssetListName } from '@/core/api/knowledge/assets'
import { useTranslate } from '@/core/i18n'
import { phoneOpenings, useKovraNav } from '@/core/navigation/nav'
import { useResource } from '@/core/resource'
import { isCompanyManager } from '@/core/rules/company/roles'
import { assetQueryKey, availableAssetLists, pickAssetList } from '@/core/rules/knowledge/assets'
import type { Slots } from '@/core/slots'
import { Card } from '@/ui/card'
import { Hero } from '@/ui/hero'
import { IconBook } from '@/ui/icons'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { Tabs } from '@/ui/tabs'
import { AssetList } from './asset-list'
import { FilterBar, useAssetFilters } from './filter-bar'
import { AssetLineageDialog } from './lineage/lineage-dialog'
import type { LineageTarget } from './lineage/parts'

/** One index over all that a company has gathered. It holds nothing of its own. */
export function AssetsPage({ tab }: Slots['AssetsPage']) {
  const t = useTranslate()
  const { data: info, error, reload } = useResource('assets:view', extendedApi.assetCenter)
  const bar = useAssetFilters(isCompanyManager(info?.role))
  const [lineage, setLineage] = useState<LineageTarget | null>(null)
  const lists = availableAssetLists(info)
  const list = pickAssetList(tab, lists)
  useEffect(() => phoneOpenings.on(() => setLineage(null)), [])

  return (
    <div className="kv-view kv-scroll">
      <Hero slogan={t('as.slogan')}>
        <h1>{t('as.title')}</h1>
        <p>{t('as.subtitle')}</p>
      </Hero>
      <Card className="kv-assets">
        {!info && (error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={4} />)}
        {info && !list && <EmptyState>{t('common.empty')}</EmptyState>}
        {list && (
          <>
            <Tabs<AssetListName>
              label={t('as.title')}
              tabs={lists.map((key) => ({ key, label: t(`as.tab.${key}`) }))}
              active={list}
              onChange={(tab) => useKovraNav.getState().go({ name: 'assets', tab })}
            />
            <FilterBar list={list} {...bar} />
            <p className="kv-hint">
              <IconBook />
              {t(`as.hint.${list}`)}
            </p>
            <AssetList key={assetQueryKey(list, bar.filters)} tab={list} filters={bar.filters} onLineage={setLineage} />
            <footer className="kv-hint">{t('as.footer')}</footer>
          </>
        )}
      </Card>
      {lineage && <AssetLineageDialog target={lineage} onNavigate={setLineage} onClose={() => setLineage(null)} />}
    </div>
  )
}
