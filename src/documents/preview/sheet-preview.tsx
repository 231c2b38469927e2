import { useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { Tabs } from '@/ui/tabs'
import { PreviewNotice } from './preview-notice'
import { SheetGrid } from './sheet-grid'
import { isSheetEmpty } from './sheet-model'
import type { SheetReader } from './sheet-reader'

/** The chosen sheet, or the first with content. */
async function load({ names, sheet }: SheetReader, chosen?: number) {
  for (let index = chosen ?? 0; ; index++) {
    const model = await sheet(index).catch(() => null)
    const skips = chosen === undefined && model && isSheetEmpty(model) && index < names.length - 1
    if (!skips) return { index, model }
  }
}

export function SheetPreview({ reader }: { reader: SheetReader }) {
  const t = useTranslate()
  const [chosen, choose] = useState<number>()
  const { data } = useResource(`sheet:${chosen}`, () => load(reader, chosen), { refreshOnHello: false })
  const index = chosen ?? data?.index ?? 0
  const model = data?.model
  return (
    <>
      {reader.names.length > 1 && (
        <Tabs
          tabs={reader.names.map((label, place) => ({ key: String(place), label }))}
          active={String(index)}
          onChange={(key) => Number(key) === index || choose(Number(key))}
        />
      )}
      {model?.rowCount ? (
        <SheetGrid model={model} label={reader.names[index]} />
      ) : (
        <PreviewNotice reason={model ? 'sheetEmpty' : data ? 'failed' : 'loading'} />
      )}
      {!!model?.hiddenRows && (
        <footer>
          {model.hiddenRows === 1
            ? t('fp.hiddenRowsOne')
            : t('fp.hiddenRows', { n: model.hiddenRows.toLocaleString() })}
        </footer>
      )}
      {model?.truncated && <footer>{t('fp.truncated')}</footer>}
    </>
  )
}
